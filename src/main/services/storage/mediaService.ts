import { realpathSync } from 'node:fs'
import path from 'node:path'
import type { MediaService, PublicFileRequest } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { uploadFileToVambo } from './uploadFileToVambo'

const PUBLIC_UPLOAD_ALLOWED_EXTS = [
  '.png',
  '.jpg',
  '.jpeg',
  '.gif',
  '.webp',
  '.bmp',
  '.ico',
  '.heic',
  '.heif',
  '.avif',
]

/** The name behind a link counts as well, since that file is what would be published. */
function realName(localPath: string): string {
  try {
    return realpathSync(localPath)
  } catch {
    return localPath
  }
}

function isImage(...names: (string | undefined)[]): boolean {
  const extensions = names.filter(Boolean).map((name) => path.extname(name!).toLowerCase())
  return (
    extensions.length > 0 && extensions.every((one) => PUBLIC_UPLOAD_ALLOWED_EXTS.includes(one))
  )
}

export const mediaService = {
  async uploadPublicFile(request: Partial<PublicFileRequest> = {}) {
    const { localPath = '', fileName, authToken } = request
    if (!isImage(fileName, localPath, realName(localPath))) {
      hostLog.error('[Media] 拒绝上传非图片文件到公有桶:', fileName || localPath)
      const error = `公有桶仅允许上传图片（${PUBLIC_UPLOAD_ALLOWED_EXTS.join(' / ')}）`
      return { success: false, url: '', error }
    }
    const options = { isPublic: true, zipIfFolder: false, logTag: '[Media]' }
    return uploadFileToVambo({ localPath, fileName, authToken, ...options })
  },
} satisfies MediaService
