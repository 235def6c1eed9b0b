/*
 * Rebuilds the attachment list of an earlier turn so that it can be sent again. Images and files
 * are resolved side by side, from the address they carry or else through readBack, and come out
 * with the pictures first.
 */
import type { ChatFileRef, ChatImageRef, ChatTurn } from '../../conversation/chatTurn'
import { readBack } from './readBack'
import type { UploadedAttachment } from './sendPayload'

async function fromImage(
  image: ChatImageRef,
  sessionKey: string,
): Promise<UploadedAttachment | undefined> {
  const { url, name, mimeType } = image
  // The original size isn't known here, so 0 stands in for it.
  if (url) return { type: 'image', name: name || 'image', size: 0, uri: url, mimeType }
  const read = await readBack(image, sessionKey)
  return read && { type: 'image', size: 0, ...read }
}

async function fromFile(file: ChatFileRef, sessionKey: string): Promise<UploadedAttachment> {
  const { name, size = 0, filePath } = file
  // A file that can't be read back stays in the list with an empty uri, which
  // buildAttachmentSendPayload later filters out.
  const uri = filePath || (await readBack(file, sessionKey))?.uri || ''
  return { type: 'file', name, size, uri }
}

/** What was attached to a past turn; pictures that can't be read any more are left out. */
export async function rebuildAttachmentBlocksFromTurn(
  { userMessage }: ChatTurn,
  sessionKey: string,
): Promise<UploadedAttachment[]> {
  const { images = [], files = [] } = userMessage
  const [pictures, documents] = await Promise.all([
    Promise.all(images.map((image) => fromImage(image, sessionKey))),
    Promise.all(files.map((file) => fromFile(file, sessionKey))),
  ])
  return [...pictures.filter((picture) => picture !== undefined), ...documents]
}
