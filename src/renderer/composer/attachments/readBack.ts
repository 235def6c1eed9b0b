import type { ChatImageRef } from '../../conversation/chatTurn'

/** Sessions on this machine keep what was attached, by ids. Undefined when it can't be read any more. */
export async function readBack(
  { attachmentId, name, mimeType }: Pick<ChatImageRef, 'attachmentId' | 'name' | 'mimeType'>,
  sessionKey: string,
) {
  if (!attachmentId) return undefined
  try {
    const read = await window.api.sandbox.readAttachment({ attachmentId, sessionKey })
    if (!read.ok) throw new Error(read.error)
    const mediaType = read.mediaType || mimeType || 'application/octet-stream'
    const uri = `data:${mediaType};base64,${read.base64}`
    return { name: read.name || name, uri, mimeType: mediaType }
  } catch (error) {
    console.warn('[ChatPage] 读取历史附件失败:', error)
    return undefined
  }
}
