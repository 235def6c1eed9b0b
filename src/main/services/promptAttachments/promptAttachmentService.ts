import { copyFile, rm, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type {
  CopyAttachmentRequest,
  PromptAttachmentService,
  SaveAttachmentRequest,
  StoredAttachment,
  UploadAttachmentRequest,
  UploadResult,
} from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { uploadFailure } from '../storage/uploadFailure'
import { uploadFileToVambo } from '../storage/uploadFileToVambo'
import { assertAttachmentSize, assertBase64Payload } from './attachmentSize'
import { prepareTarget } from './attachmentTarget'

/** Files that no address on this machine leads to. */
const REMOTE_RE = /^(https?|data):/i

async function save(request: Partial<SaveAttachmentRequest> = {}): Promise<StoredAttachment> {
  const { name = '', base64 = '', sessionKey } = request
  if (!name.trim()) throw new Error('文件名为空')
  const bytes = assertBase64Payload(base64)
  const target = prepareTarget(name, bytes, sessionKey)
  await writeFile(target.path, base64, 'base64')
  hostLog.info(`[PromptAttachments] 保存附件: ${target.path} (${bytes} bytes)`)
  return { success: true, ...target }
}

async function copy(request: Partial<CopyAttachmentRequest> = {}): Promise<StoredAttachment> {
  const { sourcePath, name, sessionKey } = request
  if (!sessionKey) throw new Error('缺少会话工作目录，无法复制附件')
  if (!sourcePath) throw new Error('原件路径为空')
  if (REMOTE_RE.test(sourcePath)) throw new Error('该附件是远程地址，不在本机，无法复制到会话目录')
  const source = await stat(sourcePath)
  if (!source.isFile()) throw new Error('原件不是普通文件')
  assertAttachmentSize(source.size)
  const target = prepareTarget(name || path.basename(sourcePath), source.size, sessionKey)
  await copyFile(sourcePath, target.path)
  hostLog.info(`[PromptAttachments] 复制原件到会话附件区: ${target.path} (${source.size} bytes)`)
  return { success: true, ...target }
}

async function upload(request: Partial<UploadAttachmentRequest> = {}): Promise<UploadResult> {
  const { name, base64, authToken } = request
  const { path: localPath = '' } = await save({ name, base64 })
  try {
    return await uploadFileToVambo({
      localPath,
      authToken,
      zipIfFolder: false,
      fileName: name,
      logTag: '[Attachment]',
      specifyDir: 'chat-attachment',
    })
  } finally {
    await rm(localPath, { force: true }).catch(() => {})
  }
}

const failed = ({ message }: Error): StoredAttachment => ({ success: false, error: message })

export const promptAttachmentService = {
  save: (request) => save(request).catch(failed),

  copyToSessionAttachments: (request) =>
    copy(request).catch((error: Error) => {
      hostLog.error('[PromptAttachments] 复制失败:', error.message)
      return failed(error)
    }),

  uploadToVambo: (request) => upload(request).catch(uploadFailure),
} satisfies PromptAttachmentService
