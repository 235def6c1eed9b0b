import { realpath } from 'node:fs/promises'
import path from 'node:path'
import { hostLog } from '../log/hostLog'
import { guardFilePath } from '../tasks/localFiles/guardFile'
import type { GuardOptions } from '../tasks/localFiles/guardFile'
import { createLocalFileResponse } from '../tasks/localFiles/localFileResponse'
import { LocalFileError } from '../tasks/localFiles/localFileError'
import { localReadPlace } from '../tasks/localFiles/workspaceFiles'
import { refuse } from './answers'
import { moveToSession } from './fileAddress'
import type { FileAddress } from './fileAddress'

const isMissing = (error: unknown) => error instanceof LocalFileError && error.code === 'NOT_FOUND'

/** Agents like to work in a folder "work", and leave it out when they name a file. */
async function answerFile(options: GuardOptions, request: Request): Promise<Response> {
  try {
    return await createLocalFileResponse(options, request)
  } catch (error) {
    const relative = options.requestPath.replace(/^\/+/, '')
    if (!isMissing(error) || !relative || relative.startsWith('work/')) throw error
    return createLocalFileResponse({ ...options, requestPath: `work/${relative}` }, request)
  }
}

/** The page moves to where the file really is, so that what lies beside it is found. */
async function movePage(cwd: string, sessionKey: string, requestPath: string): Promise<Response> {
  const { realPath } = await guardFilePath({ cwd, requestPath })
  const relative = path
    .relative(await realpath(cwd), realPath)
    .split(path.sep)
    .join('/')
  return moveToSession('local', sessionKey, relative)
}

function refusal(error: unknown): Response {
  if (!(error instanceof LocalFileError)) return refuse(500, '读取本地文件失败')
  if (error.code === 'NOT_FOUND') return refuse(404, 'Not Found')
  if (error.code === 'TOO_LARGE') return refuse(413, '读取本地文件失败')
  return refuse(403, 'Forbidden')
}

/** A file of a workspace on this machine. */
export async function answerLocalFile(
  { sessionKey, path: requestPath, isPage, allowsDownload }: FileAddress,
  request: Request,
): Promise<Response> {
  if (!['GET', 'HEAD'].includes(request.method)) return refuse(400, 'Bad Request')
  const place = localReadPlace(sessionKey)
  try {
    return isPage
      ? await movePage(place.cwd, sessionKey, requestPath)
      : await answerFile({ ...place, requestPath, allowBinary: allowsDownload }, request)
  } catch (error) {
    const reason = (error as Error).message
    hostLog.warn('[sandbox-file][local]', reason, sessionKey, requestPath)
    return refusal(error)
  }
}
