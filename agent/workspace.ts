import path from 'node:path'
import { insideFolder } from './insideFolder'

export type Access = 'read' | 'write'

/** What the user is asked, in both languages. */
export interface Reason {
  zh: string
  en: string
}

/** Fails when the user refuses. */
export type Approve = (reason: Reason) => Promise<void>

/** The folder that an agent works in, and what it may reach beyond. */
export interface Workspace {
  /** How agent and user call a file, whichever way it was named. */
  nameOf(given: string): string
  /** Where a file really lies, also one that is still missing; fails where the agent may not go. */
  reach(given: string, access: Access, approve?: Approve): Promise<string>
}

/** The cloud agent's own name of the folder that it works in. */
export const WORKSPACE_ROOT = '/workspace'

/** Where a cloud agent finds its skills, and puts those that it was asked to find. */
export const SKILLS_ROOT = '/root/.spindrel/skills'

/** Where the plug-ins of experts lie, which it only reads. */
const PLUGINS_ROOT = '/root/.spindrel/plugins'

const isBelow = (root: string, target: string) => `${target}/`.startsWith(`${root}/`)

/** A file's path in the sandbox, where it may have been named from the workspace. */
const sandboxPath = (given: string) =>
  path.posix.resolve(
    WORKSPACE_ROOT,
    given.replace(/^workspace(?=\/|$)/, '.').replace(/^~(?=\/|$)/, '/root'),
  )

/** One folder, those of the agent's skills and plug-ins, and nothing outside them. */
export const createWorkspace = (
  folder: string,
  { skills, plugins }: { skills?: string; plugins?: string } = {},
): Workspace => ({
  nameOf: sandboxPath,
  async reach(given, access) {
    const target = sandboxPath(given)
    if (skills && isBelow(SKILLS_ROOT, target))
      return insideFolder(skills, path.posix.relative(SKILLS_ROOT, target))
    if (plugins && access === 'read' && isBelow(PLUGINS_ROOT, target))
      return insideFolder(plugins, path.posix.relative(PLUGINS_ROOT, target))
    return insideFolder(folder, path.posix.relative(WORKSPACE_ROOT, target))
  },
})
