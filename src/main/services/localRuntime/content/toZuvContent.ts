/*
 * Rewrites a page's message into the blocks that the runtime takes, in the same order. Text passes
 * through, while pictures and linked files are read by readAttachmentBytes and then either put
 * into the message as base64 or uploaded and replaced by a receipt. One attachment that fails
 * becomes a text note, so the rest of the message still goes out.
 */
import { detectImageMediaTypeBySignature } from '../../../../shared/imageSignature'
import type { ZuvContentBlock } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { PREVIEWABLE_EXT_MIME } from '../../../../shared/previewableMedia'
import type { ContentBlock, ImageBlock, ResourceLinkBlock } from '../../../../shared/session'
import { debugLog } from '../debugLog'
import type { ReadContext } from './attachmentAddress'
import { attachmentNameOf } from './attachmentName'
import { readAttachmentBytes } from './readAttachment'

const INLINE_IMAGE_MEDIA_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif']
const MAX_INLINE_IMAGE_BYTES = 20 * 1024 * 1024

export interface ContentContext extends ReadContext {
  /** The model takes no pictures inside a message. */
  forceReceipt: boolean
  /** Answers the receipt for a file that the runtime has got. */
  upload(name: string, bytes: Uint8Array): Promise<{ receiptId: string }>
}

const text = (value: string): ZuvContentBlock => ({ type: 'text', text: value })

/** What the page says about a picture, or else its name. */
function normalizeImageMediaType(declared: string, uri: string): string {
  // "image/JPG" becomes "image/jpeg", the spelling that the list of inline types knows.
  const type = declared.toLowerCase().replace('image/jpg', 'image/jpeg')
  if (INLINE_IMAGE_MEDIA_TYPES.includes(type)) return type
  // The query is cut off first: "a/Photo.PNG?v=1" gives ".png". If the extension leads to no
  // inline type either, the declared type stays, and "image/png" stands in when none was declared.
  const [extension = ''] = /\.[^.]+$/.exec(uri.split('?')[0]!.toLowerCase()) ?? []
  const named = PREVIEWABLE_EXT_MIME[extension] ?? ''
  return INLINE_IMAGE_MEDIA_TYPES.includes(named) ? named : type || 'image/png'
}

/**
 * Bytes that come inside the block are dressed as a data address, so that they take the same way
 * as the others. A uri wins when both are there.
 */
const addressOf = (block: ImageBlock | ResourceLinkBlock) =>
  block.uri || ('data' in block && block.data ? `data:;base64,${block.data}` : '')

async function toAttachment(
  block: ImageBlock | ResourceLinkBlock,
  context: ContentContext,
): Promise<ZuvContentBlock> {
  const uri = addressOf(block)
  const name = attachmentNameOf(block)
  const isImage = block.type === 'image'
  const kind = isImage ? '图片' : '文件'
  try {
    const bytes = await readAttachmentBytes(uri, context)
    if (!bytes?.length) {
      debugLog(`[toZuvContent] ${kind}读取不到字节 name=${name} uri=${uri.slice(0, 160) || '(空)'}`)
      return text(`（${kind} ${name}：无法读取${isImage ? '图片' : ''}内容，已跳过）`)
    }
    const declared = normalizeImageMediaType(block.mimeType ?? '', uri)
    // The signature comes first because a page may declare the wrong type; the declared one counts
    // only when the bytes aren't recognised.
    const mediaType = detectImageMediaTypeBySignature(bytes) ?? declared
    // A picture that misses any of these conditions isn't lost but goes the way of a file. The
    // size is that of the raw bytes; base64 makes them a third longer.
    const isInline =
      isImage &&
      !context.forceReceipt &&
      INLINE_IMAGE_MEDIA_TYPES.includes(mediaType) &&
      bytes.length <= MAX_INLINE_IMAGE_BYTES
    if (isInline) return { type: 'image', mediaType, data: bytes.toString('base64'), name }
    return { type: 'file', ...(await context.upload(name, bytes)) }
  } catch (error) {
    return text(`（${kind} ${name} 读取失败：${messageOf(error)}）`)
  }
}

/** A page's message as the runtime takes it. What can't be read is told to the agent in its place. */
export async function toZuvContent(
  input: string | ContentBlock[],
  context: ContentContext,
): Promise<ZuvContentBlock[]> {
  if (typeof input === 'string') return [text(input)]
  const content: ZuvContentBlock[] = []
  // One after the other, which keeps the order of the message. Blocks of other types are left out.
  for (const block of input)
    if (block.type === 'text') content.push(text(block.text))
    else if (block.type === 'image' || block.type === 'resource_link')
      content.push(await toAttachment(block, context))
  // A message without usable blocks still gets one block, with empty text.
  return content.length > 0 ? content : [text('')]
}
