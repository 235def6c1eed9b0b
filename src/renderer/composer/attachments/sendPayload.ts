import type { ContentBlock, ContentBlockMeta } from '../../../shared/session'
import type { ChatFileRef, ChatImageRef } from '../../conversation/chatTurn'
import { buildAttachmentUrlPrefix, buildLocalPreviewUrl } from './attachmentAddresses'

/** An attachment where the agent can read it. */
export interface UploadedAttachment {
  name: string
  size: number
  type: 'image' | 'file'
  /** Without one the attachment takes no part in anything. */
  uri: string
  /** Of the copy in the workspace of a local task. */
  relativePath?: string
  mimeType?: string
  /** Under which the bytes were stored, when that is another than the name. */
  uploadName?: string
}

export interface SendOptions {
  mode?: 'local' | 'cloud'
  sessionKey?: string
  model?: string
}

/** The media type of an image, as far as it is known. */
const resolveImageMimeType = ({ mimeType, uploadName }: UploadedAttachment) =>
  mimeType || (uploadName?.toLowerCase().endsWith('.png') ? 'image/png' : undefined)

/** A prompt: attachments first, then the text, if there is any. */
export function buildContentBlocks(
  text: string,
  attachments: UploadedAttachment[],
  model = '',
): ContentBlock[] {
  const own: ContentBlockMeta = { 'spindrel-ext': { model, mode: 'bypassPermissions' } }
  const blocks = attachments
    .filter(({ uri }) => uri)
    .map((attachment): ContentBlock => {
      const { name, size, type, uri } = attachment
      const _meta = {
        displayAsContext: false,
        displayAsPhrase: true,
        icon: type,
        filename: name,
        originalFilename: name,
        size,
        ...own,
      }
      return type === 'image'
        ? { type: 'image', uri, mimeType: resolveImageMimeType(attachment) ?? 'image/png', _meta }
        : { type: 'resource_link', name, uri, _meta }
    })
  return text.trim() ? [...blocks, { type: 'text', text, _meta: own }] : blocks
}

/** All that one message needs of its attachments. */
export function buildAttachmentSendPayload(
  attachments: UploadedAttachment[],
  text: string,
  { mode = 'cloud', sessionKey, model }: SendOptions = {},
) {
  const uploaded = attachments.filter(({ uri }) => uri)
  const bubbleImages: ChatImageRef[] = []
  const bubbleFiles: ChatFileRef[] = []
  for (const attachment of uploaded) {
    const { name, size, uri, relativePath } = attachment
    const copy = relativePath ? { relativePath } : {}
    if (attachment.type === 'file') bubbleFiles.push({ name, size, filePath: uri, ...copy })
    else {
      const hasCopy = mode === 'local' && relativePath && sessionKey
      const url = hasCopy ? buildLocalPreviewUrl(relativePath, sessionKey) : uri
      bubbleImages.push({ url, name, mimeType: resolveImageMimeType(attachment), ...copy })
    }
  }
  return {
    uploaded,
    contentBlocks: uploaded.length > 0 ? buildContentBlocks(text, uploaded, model) : [],
    /** Lines that name the attachments' addresses, to stand before the text. */
    imageUrlPrefix: buildAttachmentUrlPrefix(uploaded, mode),
    bubbleImages,
    bubbleFiles,
  }
}

export type AttachmentSendPayload = ReturnType<typeof buildAttachmentSendPayload>
