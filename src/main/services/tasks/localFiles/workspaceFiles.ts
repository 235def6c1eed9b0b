/*
 * Gives a local session's agents four operations on their workspace: find, read, write and list.
 * Paths are taken as agents write them, with or without "/workspace". `find` and `read` also reach
 * the attachments folder, whereas `write` and `list` are given the workspace alone.
 */
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { getShell } from '../../../../shell'
import { homeFolders } from '../../home/homeFolders'
import type { LocalFiles } from '../../sandbox/files/fileMethods'
import { isInsideRoot } from '../../system/insideRoot'
import { isLocalWorkspaceSession } from '../isLocalWorkspaceSession'
import { resolveSessionWorkspace } from '../sessionWorkspace'
import { findFile, withoutWorkspace } from './findFile'
import { listLocalFiles } from './listLocalFiles'
import { LocalFileError } from './localFileError'
import { readGuardedFile } from './readGuardedFile'

/** Files that agents are given from outside their workspace. */
const localExtraReadRoots = () => [path.join(homeFolders.appData(), 'attachments')]

export const localReadPlace = (sessionKey: string) => ({
  cwd: resolveSessionWorkspace(getShell().paths.userData, sessionKey),
  extraRoots: localExtraReadRoots(),
})

/** Undefined for a session in the cloud. */
export function localFilesOf(sessionKey = ''): LocalFiles | undefined {
  if (!isLocalWorkspaceSession(sessionKey)) return undefined
  const place = localReadPlace(sessionKey)
  const { cwd } = place

  async function find(requestPath: string): Promise<string> {
    return (await findFile({ ...place, requestPath })).realPath
  }
  return {
    find,
    async read(requestPath) {
      // Lets files such as "data.csv" be read as plain text. Archives are still refused, as
      // `allowBinary` isn't set.
      const options = { ...place, requestPath, allowTextPreview: true }
      const { handle } = await readGuardedFile(options)
      try {
        // Awaited here, since otherwise `finally` would close the handle before the reading is
        // done.
        return await handle.readFile()
      } finally {
        await handle.close()
      }
    },
    async write(requestPath, content) {
      // A new file isn't found, which is no error: its path is then resolved by name,
      // "/workspace/out/b.txt" to "out/b.txt" below `cwd`. The extra roots are left out, so an
      // attachment isn't found here either, and its path has to pass the check below.
      const known = await findFile({ cwd, requestPath }).catch(() => undefined)
      const target = known?.realPath ?? path.resolve(cwd, withoutWorkspace(requestPath))
      if (!isInsideRoot(cwd, target))
        throw new LocalFileError('OUTSIDE_CWD', '越权路径：不在会话工作目录内')
      writeWhole(target, content, { isDocument: true })
    },
    // What the user has sent along is no work of the agent.
    list: ({ dirPath = '/workspace', maxDepth }) =>
      listLocalFiles({
        workspaceRoot: cwd,
        dirPath,
        maxDepth,
        excludeTopDirs: ['attachments', '.spindrel'],
      }),
  }
}
