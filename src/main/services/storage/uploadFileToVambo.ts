import { existsSync, mkdtempSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import os from 'node:os'
import type { UploadResult } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { requestUploadGrant } from './credentials'
import { packFolder } from './packFolder'
import { putObject } from './putObject'
import { uploadFailure } from './uploadFailure'

export interface UploadParams {
  /** A file, or a folder that is zipped first. */
  localPath: string
  authToken?: string
  isPublic?: boolean
  zipIfFolder?: boolean
  /** What the backend is told; the file's own name when absent. */
  fileName?: string
  logTag?: string
  /** Folder of the storage. */
  specifyDir?: string
}

async function upload(params: UploadParams, file: string): Promise<string> {
  const { fileName, isPublic = false, specifyDir, authToken } = params
  const name = fileName || path.basename(file)
  const grant = await requestUploadGrant({ fileName: name, isPublic, specifyDir, authToken })
  await putObject(file, grant)
  return grant.signed_url
}

/** Several folders may be packed at once, each in a place of its own. */
async function uploadPacked(params: UploadParams, tag: string): Promise<string> {
  const scratch = mkdtempSync(path.join(os.tmpdir(), 'qf-upload-'))
  try {
    const zipPath = path.join(scratch, `qf-upload_${Date.now()}.zip`)
    await packFolder(params.localPath, zipPath)
    hostLog.info(`${tag} 文件夹已打包: ${zipPath}`)
    return await upload(params, zipPath)
  } finally {
    rmSync(scratch, { recursive: true, force: true })
  }
}

/** The host's one road to the object storage. Never rejects. */
export async function uploadFileToVambo(params: UploadParams): Promise<UploadResult> {
  const { localPath, zipIfFolder = true, logTag = '[VAMBO]' } = params
  try {
    if (!localPath || !existsSync(localPath)) throw new Error('本地文件不存在')
    const isFolder = statSync(localPath).isDirectory()
    if (isFolder && !zipIfFolder) throw new Error('localPath 是目录，但未启用 zipIfFolder')
    const url = await (isFolder ? uploadPacked(params, logTag) : upload(params, localPath))
    // What follows the question mark opens the file to whoever reads the log.
    hostLog.info(`${logTag} VAMBO 上传成功: ${url.split('?')[0]}`)
    return { success: true, url }
  } catch (error) {
    hostLog.error(`${logTag} VAMBO 上传失败:`, (error as Error).message)
    return uploadFailure(error as Error)
  }
}
