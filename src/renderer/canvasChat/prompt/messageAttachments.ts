import { inferImageMediaTypeFromUrl } from '../../../shared/previewableMedia'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { ChatFileRef, ChatImageRef } from '../../conversation/chatTurn'
import { decodeMaterialNodeId } from '../materials/materialPaths'
import type { SentAttachment } from '../workspace/types'

export interface MessageAttachments {
  bubbleImages: ChatImageRef[]
  bubbleFiles: ChatFileRef[]
  /** What the agent gets beside the materials. */
  uploaded: UploadedAttachment[]
  /** Names of those that no agent can read. */
  failed: string[]
}

/** Materials are shown in the bubble, but reach the agent through the canvas's own part of the prompt. */
export function readAttachments(
  attachments: SentAttachment[],
  materials: CanvasMaterial[],
): MessageAttachments {
  const result: MessageAttachments = { bubbleImages: [], bubbleFiles: [], uploaded: [], failed: [] }
  for (const { name, size = 0, type, filePath, mediaType, uploadError } of attachments) {
    const nodeId = decodeMaterialNodeId(filePath)
    const url = materials.find(({ id }) => id === nodeId)?.imageUrl
    if (!filePath || uploadError) result.failed.push(name)
    else if (!nodeId) result.uploaded.push({ name, size, type, uri: filePath, mimeType: mediaType })
    else if (type === 'image' && url)
      result.bubbleImages.push({
        url,
        name,
        mimeType: inferImageMediaTypeFromUrl(url) ?? 'image/png',
      })
    else result.bubbleFiles.push({ name, filePath })
  }
  return result
}

/** The pictures among the chosen materials, each once. */
export function materialPictures(materials: CanvasMaterial[]): UploadedAttachment[] {
  const pictures = materials.filter(({ type, imageUrl }) => type === 'image' && imageUrl)
  const firsts = new Map(
    pictures.map((one) => [one.imageUrl, one]).reverse() as [string, CanvasMaterial][],
  )
  return [...firsts.values()].reverse().map(({ title, imageUrl }) => ({
    name: title || 'image',
    size: 0,
    type: 'image',
    uri: imageUrl,
    mimeType: inferImageMediaTypeFromUrl(imageUrl),
  }))
}
