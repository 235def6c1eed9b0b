/*
 * Gives a turn four file actions that work through its workspace and run inside withTool. The
 * description passed along is what can be shown of the action; the callback then does the work and
 * returns the caller's value, with a text or diff for display where there is one. Changes are
 * noted on the turn only after the workspace call has succeeded, so a failed one is not recorded.
 */
import type { Turn } from './types'
import { withTool } from './updates'
import type { WorkspaceEntry } from './workspace'

/** The file tools as both agents use them: really done, and shown while they are. */
export function fileTools(turn: Turn) {
  const { workspace } = turn
  return {
    read: (path: string): Promise<string> =>
      withTool(
        turn,
        { name: 'Read', title: path, kind: 'read', path, input: { path } },
        async () => {
          const value = await workspace.read(path)
          return { value, text: value }
        },
      ),

    write: (path: string, content: string): Promise<void> =>
      withTool(
        turn,
        { name: 'Write', title: path, kind: 'edit', path, input: { path, content } },
        async () => {
          const oldText = await workspace.write(path, content)
          // Compared with undefined, not for falsiness: a file that was there but empty counts as
          // updated.
          turn.file(path, oldText === undefined ? 'created' : 'updated')
          // For a new file the oldText key is left out altogether, since spreading false adds
          // nothing.
          const diff = { path, newText: content, ...(oldText !== undefined && { oldText }) }
          return { value: undefined, diff }
        },
      ),

    remove: (path: string): Promise<void> =>
      withTool(
        turn,
        { name: 'Delete', title: path, kind: 'delete', path, input: { path } },
        async () => {
          await workspace.remove(path)
          turn.file(path, 'deleted')
          return { value: undefined }
        },
      ),

    list: (path: string): Promise<WorkspaceEntry[]> =>
      withTool(
        turn,
        { name: 'LS', title: path, kind: 'search', path, input: { path } },
        async () => {
          const value = await workspace.list(path)
          const names = value.map((entry) => entry.path + (entry.isFolder ? '/' : ''))
          // An empty folder shows as a word, while the caller still gets the empty array.
          return { value, text: names.join('\n') || '(empty)' }
        },
      ),
  }
}
