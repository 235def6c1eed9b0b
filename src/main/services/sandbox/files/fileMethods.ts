import { writeWhole } from '../../../../files/writeWhole'
import type {
  FileOutcome,
  ListFilesRequest,
  SandboxFileMeta,
} from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import { getMainWindow } from '../serviceConfig'
import { resolveReadyDataLink } from './dataLink'
import type { DataLinkSource } from './dataLink'
import { getSandboxFileBinary, getSandboxFileContent, writeSandboxFile } from './dataPlane'
import { isRunnable, safeFileName, saveExternalCopy } from './externalCopy'
import { withSandboxFileRetry } from './fileError'
import { listSandboxFilesWithMeta } from './listing'

export interface FileMethodDeps {
  clientOf(sessionKey?: string): DataLinkSource
  /** Bytes of a file in a local session's workspace; undefined for cloud sessions. */
  readLocalFile(path: string, sessionKey?: string): Promise<Buffer> | undefined
  listLocalFiles(request: ListFilesRequest): Promise<SandboxFileMeta[]> | undefined
}

const NO_LINK: FileOutcome = { success: false, error: '沙箱连接不可用' }

export function createFileMethods(deps: FileMethodDeps) {
  async function read<T>(
    path: string,
    sessionKey: string | undefined,
    fetchFile: (link: string, path: string, token: string) => Promise<T>,
  ): Promise<T> {
    const client = deps.clientOf(sessionKey)
    const link = await resolveReadyDataLink(client)
    return withSandboxFileRetry(() => fetchFile(link, path, client.getSandboxToken()))
  }

  /** The page shows the failure's message, so nothing is thrown. */
  async function withLink(
    sessionKey: string | undefined,
    work: (link: string, token: string) => Promise<FileOutcome>,
  ): Promise<FileOutcome> {
    const client = deps.clientOf(sessionKey)
    const link = client.getDataEndpoint()
    if (!link) return NO_LINK
    try {
      return await work(link, client.getSandboxToken())
    } catch (error) {
      return { success: false, error: (error as Error).message }
    }
  }

  return {
    async readFileContent(path: string, sessionKey?: string): Promise<string> {
      const local = deps.readLocalFile(path, sessionKey)
      return local ? (await local).toString('utf8') : read(path, sessionKey, getSandboxFileContent)
    },

    async readFileBinary(path: string, sessionKey?: string) {
      const local = deps.readLocalFile(path, sessionKey)
      const bytes = await (local ?? read(path, sessionKey, getSandboxFileBinary))
      return { base64: bytes.toString('base64'), size: bytes.length }
    },

    writeFile: (path: string, content: string, sessionKey?: string) =>
      withLink(sessionKey, async (link, token) => {
        await writeSandboxFile(link, path, content, token)
        return { success: true }
      }),

    saveFile: (path: string, sessionKey?: string) =>
      withLink(sessionKey, async (link, token) => {
        const window = getMainWindow()
        if (!window || window.isDestroyed()) return { success: false, error: '无可用窗口' }
        const filePath = await getShell().dialogs.save({ defaultPath: safeFileName(path) }, window)
        if (!filePath) return { success: false, canceled: true }
        const bytes = await getSandboxFileBinary(link, path, token)
        writeWhole(filePath, bytes, { isDocument: true })
        return { success: true, filePath }
      }),

    openExternally: (path: string, sessionKey?: string) =>
      withLink(sessionKey, async (link, token) => {
        const copy = saveExternalCopy(path, await getSandboxFileBinary(link, path, token))
        const { opener } = getShell()
        if (isRunnable(copy)) {
          opener.showItemInFolder(copy)
          return { success: true }
        }
        const error = await opener.openPath(copy)
        return error ? { success: false, error } : { success: true }
      }),

    async listSandboxFiles(request: ListFilesRequest = {}): Promise<SandboxFileMeta[]> {
      const { dirPath = '/workspace', sessionKey, maxDepth, throwOnNotReady } = request
      const local = deps.listLocalFiles({ ...request, dirPath })
      if (local) return local
      const client = deps.clientOf(sessionKey)
      try {
        const link = await resolveReadyDataLink(client)
        return await listSandboxFilesWithMeta(link, dirPath, client.getSandboxToken(), maxDepth)
      } catch (error) {
        if ((error as { code?: string }).code !== 'NOT_READY') throw error
        if (!throwOnNotReady) return []
        const failure = new Error(`沙箱连接尚未就绪，无法读取目录: ${dirPath}`)
        throw Object.assign(failure, { code: 'SANDBOX_NOT_READY' })
      }
    },
  }
}
