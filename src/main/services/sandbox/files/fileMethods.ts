/*
 * Offers the same file operations for sessions on this machine and in the cloud. Each operation
 * asks localFilesOf first; without local files it goes to the data plane with the link and token
 * of the session's client. Reads and listings wait for a link that is still connecting and throw
 * on failure, while writing, saving and opening run through told and answer with an outcome.
 */
import { copyWhole } from '../../../../files/copyWhole'
import type { WriteOptions } from '../../../../files/writeWhole'
import type {
  FileOutcome,
  ListFilesRequest,
  SandboxFileMeta,
} from '../../../../shared/hostServices'
import { decodeText } from '../../../../shared/text/decodeText'
import { getShell } from '../../../../shell'
import { getMainWindow } from '../serviceConfig'
import { resolveReadyDataLink } from './dataLink'
import type { DataLinkSource } from './dataLink'
import {
  getSandboxFileBinary,
  getSandboxFileContent,
  saveSandboxFile,
  writeSandboxFile,
} from './dataPlane'
import { openFile, externalCopyOf, safeFileName } from './externalCopy'
import { withSandboxFileRetry } from './fileError'
import { listSandboxFilesWithMeta } from './listing'
import { clockAheadOf } from './sandboxClock'

/** The files of a session whose workspace lies on this machine. */
export interface LocalFiles {
  /** What the page may show; limited in type and size. */
  read(requestPath: string): Promise<Buffer>
  /** The real path of any file. */
  find(requestPath: string): Promise<string>
  write(requestPath: string, content: string): Promise<void>
  list(request: ListFilesRequest): Promise<SandboxFileMeta[]>
}

interface FileMethodDeps {
  clientOf(sessionKey?: string): DataLinkSource
  /** Undefined for a session in the cloud. */
  localFilesOf(sessionKey?: string): LocalFiles | undefined
}

/**
 * Given at once when a cloud session has no address; these operations don't wait for one.
 */
const NO_LINK: FileOutcome = { success: false, error: '沙箱连接不可用' }

/**
 * Gets the local files when the session has them, and undefined when the work must go to the
 * cloud.
 */
type Work = (local: LocalFiles | undefined) => Promise<FileOutcome>

export function createFileMethods(deps: FileMethodDeps) {
  // Waits for the link once, then fetches with retries. Only the fetch is repeated, so a link that
  // never becomes ready fails without another round.
  async function read<T>(
    path: string,
    sessionKey: string | undefined,
    fetchFile: (link: string, path: string, token: string) => Promise<T>,
  ): Promise<T> {
    const client = deps.clientOf(sessionKey)
    const link = await resolveReadyDataLink(client)
    // The token is asked for inside the operation, so each retry sends the client's current one.
    return withSandboxFileRetry(() => fetchFile(link, path, client.getSandboxToken()))
  }

  // Makes a single attempt, with no retry, and returns the target so that openExternally can pass
  // it straight to openFile.
  async function saveFromCloud(
    path: string,
    sessionKey: string | undefined,
    target: string,
    options?: WriteOptions,
  ): Promise<string> {
    const client = deps.clientOf(sessionKey)
    await saveSandboxFile(client.getDataEndpoint(), path, client.getSandboxToken(), target, options)
    return target
  }

  /** The page shows the failure's message, so nothing is thrown. */
  async function told(sessionKey: string | undefined, work: Work): Promise<FileOutcome> {
    try {
      const local = deps.localFilesOf(sessionKey)
      if (!local && !deps.clientOf(sessionKey).getDataEndpoint()) return NO_LINK
      // Without the await, a rejected promise would slip past the catch below.
      return await work(local)
    } catch (error) {
      return { success: false, error: (error as Error).message }
    }
  }

  return {
    async readFileContent(path: string, sessionKey?: string): Promise<string> {
      const local = deps.localFilesOf(sessionKey)
      if (local) return decodeText(await local.read(path))
      return read(path, sessionKey, getSandboxFileContent)
    },

    async readFileBinary(path: string, sessionKey?: string) {
      const local = deps.localFilesOf(sessionKey)
      // The cloud is read only when there are no local files: a local read gives a promise, which
      // ends the choice even if it later rejects.
      const bytes = await (local?.read(path) ?? read(path, sessionKey, getSandboxFileBinary))
      // The size counts the raw bytes, not the longer base64 text.
      return { base64: bytes.toString('base64'), size: bytes.length }
    },

    writeFile: (path: string, content: string, sessionKey?: string) =>
      told(sessionKey, async (local) => {
        const client = deps.clientOf(sessionKey)
        if (local) await local.write(path, content)
        else
          await writeSandboxFile(client.getDataEndpoint(), path, content, client.getSandboxToken())
        return { success: true }
      }),

    saveFile: (path: string, sessionKey?: string) =>
      told(sessionKey, async (local) => {
        const window = getMainWindow()
        if (!window || window.isDestroyed()) return { success: false, error: '无可用窗口' }
        // Looked up before the dialog opens, so a local file that can't be found fails before the
        // user is asked for a place.
        const source = await local?.find(path)
        const filePath = await getShell().dialogs.save({ defaultPath: safeFileName(path) }, window)
        // A closed dialog is marked as canceled and carries no error, so it can be told from a
        // failure.
        if (!filePath) return { success: false, canceled: true }
        if (source) await copyWhole(source, filePath)
        else await saveFromCloud(path, sessionKey, filePath, { isDocument: true })
        return { success: true, filePath }
      }),

    // A local file is opened where it lies, a cloud file as a fresh copy in the temporary folder.
    // openFile only shows the place of anything that would run.
    openExternally: (path: string, sessionKey?: string) =>
      told(sessionKey, async (local) =>
        openFile(
          local
            ? await local.find(path)
            : await saveFromCloud(path, sessionKey, externalCopyOf(path)),
        ),
      ),

    // Stays 0 until a listing over this link has had a reply with a date, since listDir is what
    // notes the clock.
    getClockAhead: async (sessionKey?: string): Promise<number> =>
      clockAheadOf(deps.clientOf(sessionKey).getDataEndpoint()),

    async listSandboxFiles(request: ListFilesRequest = {}): Promise<SandboxFileMeta[]> {
      const { dirPath = '/workspace', sessionKey, maxDepth, throwOnNotReady } = request
      const local = deps.localFilesOf(sessionKey)
      // The default folder is passed along, as the request itself may lack one.
      if (local) return local.list({ ...request, dirPath })
      const client = deps.clientOf(sessionKey)
      try {
        const link = await resolveReadyDataLink(client)
        return await listSandboxFilesWithMeta(link, dirPath, client.getSandboxToken(), maxDepth)
      } catch (error) {
        // Only a link that isn't ready is treated gently; a failed listing is thrown as it came.
        if ((error as { code?: string }).code !== 'NOT_READY') throw error
        // By default a sandbox that isn't ready looks like an empty folder; callers that must know
        // the difference set throwOnNotReady.
        if (!throwOnNotReady) return []
        const failure = new Error(`沙箱连接尚未就绪，无法读取目录: ${dirPath}`)
        throw Object.assign(failure, { code: 'SANDBOX_NOT_READY' })
      }
    },
  }
}
