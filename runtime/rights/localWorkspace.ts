import os from 'node:os'
import path from 'node:path'
import { realPathOf } from '../../agent'
import type { Access, Reason, Workspace } from '../../agent'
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

/** Git runs programs that are named in there, even for a command that only looks. */
const isOfGit = (target: string) => target.toLowerCase().split(/[\\/]/).includes('.git')

const gitReason = (target: string): Reason => ({
  zh: `写入 ${target}，Git 可能据此运行其他程序`,
  en: `Write ${target}, by which Git may run other programs`,
})

const outsideReason = (access: Access, target: string): Reason =>
  access === 'read'
    ? { zh: `读取工作区以外的 ${target}`, en: `Read ${target}, outside the workspace` }
    : { zh: `写入工作区以外的 ${target}`, en: `Write ${target}, outside the workspace` }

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
      const named = resolve(given)
      const target = await realPathOf(named)
      if (mode === 'danger-full-access') return target
      if (access === 'write' && mode === 'read-only')
        throw new Error('Nothing may be changed here.')
      const changesGit = access === 'write' && [named, target].some(isOfGit)
      const isInside = await isIn(access === 'read' ? [cwd, ...readable()] : [cwd], target)
      if (isInside && !changesGit) return target
      if (!approve) throw new Error(`Only with the user's consent: ${given}`)
      await approve(changesGit ? gitReason(target) : outsideReason(access, target))
      return target
    },
  }
}
