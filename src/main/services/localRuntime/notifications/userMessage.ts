/*
 * Maps one block of a user's message to the page's form: text passes as it is, an image keeps its
 * media type, and any other attachment becomes a link that carries `bytes`.
 */
import type { SessionEvent } from '../../../../shared/localRuntime'
import type { ContentBlock } from '../../../../shared/session'

type Said = SessionEvent<'user/message'>['data']['content'][number]

/** Attachments come without their bytes, which the page reads by their ids. */
export function toContentBlock(block: Said): ContentBlock {
  if (block.type === 'text') return { type: 'text', text: block.text }
  const { attachmentId, mediaType, name, bytes } = block.attachment
  return block.type === 'image'
    ? { type: 'image', uri: '', mimeType: mediaType, name, _meta: { attachmentId } }
    : { type: 'resource_link', uri: '', name, _meta: { attachmentId, bytes } }
}
