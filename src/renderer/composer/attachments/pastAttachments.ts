import type { UploadedAttachment } from './sendPayload'
import type { ChatFileRef, ChatImageRef, ChatTurn } from '../../conversation/chatTurn'

/** A task on this machine keeps its pictures by id. */
async function readBack(
  { attachmentId, name, mimeType }: ChatImageRef,
  sessionKey: string,
): Promise<UploadedAttachment | undefined> {
  if (!attachmentId) return undefined
  const read = await window.api.sandbox.readAttachment({ attachmentId, sessionKey })
  if (!read.ok || !read.base64) return undefined
  const mediaType = read.mediaType || mimeType || 'image/png'
  return {
    type: 'image',
    name: read.name || name || 'image',
    size: 0,
    uri: `data:${mediaType};base64,${read.base64}`,
    mimeType: mediaType,
  }
}

const fromImage = async (
  image: ChatImageRef,
  sessionKey: string,
): Promise<UploadedAttachment | undefined> => {
  const { url, name, mimeType } = image
  if (url) return { type: 'image', name: name || 'image', size: 0, uri: url, mimeType }
  return readBack(image, sessionKey).catch((error: unknown) => {
    console.warn('[ChatPage] 读取历史附件失败:', error)
    return undefined
  })
}

const fromFile = ({ name, size = 0, filePath = '' }: ChatFileRef): UploadedAttachment => ({
  type: 'file',
  name,
  size,
  uri: filePath,
})

/** What was attached to a past turn; pictures that can't be read any more are left out. */
export async function rebuildAttachmentBlocksFromTurn(
  { userMessage }: ChatTurn,
  sessionKey: string,
): Promise<UploadedAttachment[]> {
  const { images = [], files = [] } = userMessage
  const pictures = await Promise.all(images.map((image) => fromImage(image, sessionKey)))
  return [...pictures.filter((picture) => picture !== undefined), ...files.map(fromFile)]
}
