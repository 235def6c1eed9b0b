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

/** A file's path in the sandbox, where it may have been named from the workspace. */
export const sandboxPath = (given: string) =>
  path.posix.resolve(WORKSPACE_ROOT, given.replace(/^workspace(?=\/|$)/, '.'))

/** One folder, and nothing outside it. */
export const createWorkspace = (folder: string): Workspace => ({
  nameOf: sandboxPath,
  reach: (given) => insideFolder(folder, path.posix.relative(WORKSPACE_ROOT, sandboxPath(given))),
})
