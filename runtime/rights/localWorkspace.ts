import os from 'node:os'
import path from 'node:path'
import { realPathOf } from '../../agent'
import type { Workspace } from '../../agent'
import { isWithin } from '../../src/files/isWithin'
import type { ZuvPermissionMode } from '../../src/shared/localRuntime'

export interface LocalWorkspaceOptions {
  cwd: string
  mode: ZuvPermissionMode
  /** Folders outside that may be read without asking at the moment. */
  readable(): string[]
}

const withHome = (given: string) => given.replace(/^~(?=$|[\\/])/, () => os.homedir())

async function isIn(folders: string[], target: string): Promise<boolean> {
  const real = await Promise.all(folders.map(realPathOf))
  return real.some((folder) => isWithin(folder, target))
}

/** A folder of the user's machine. Where links lead decides, not where they stand. */
export function createLocalWorkspace({ cwd, mode, readable }: LocalWorkspaceOptions): Workspace {
  const resolve = (given: string) => path.resolve(cwd, withHome(given))
  return {
    /** The page knows files by their place in the working folder. */
    nameOf(given) {
      const target = resolve(given)
      if (!isWithin(path.resolve(cwd), target)) return target
      return path.relative(cwd, target).split(path.sep).join('/') || '.'
    },

    async reach(given, access, approve) {
      const target = await realPathOf(resolve(given))
      if (mode === 'danger-full-access') return target
      if (access === 'write' && mode === 'read-only')
        throw new Error('Nothing may be changed here.')
      if (await isIn(access === 'read' ? [cwd, ...readable()] : [cwd], target)) return target
      if (!approve) throw new Error(`Outside the workspace: ${given}`)
      await approve(
        access === 'read'
          ? { zh: `读取工作区以外的 ${target}`, en: `Read ${target}, outside the workspace` }
          : { zh: `写入工作区以外的 ${target}`, en: `Write ${target}, outside the workspace` },
      )
      return target
    },
  }
}
