/*
 * Turns what the user typed and attached into the content blocks of a prompt. Input that already
 * consists of blocks goes through untouched, and its attachments are then ignored.
 */
import type { ContentBlock, PromptAttachment, PromptOptions } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'

/**
 * Up to eight base-36 characters, after the leading "0." is cut off.
 */
const randomSuffix = () => Math.random().toString(36).slice(2, 10)

function toBlock(attachment: PromptAttachment, model: string): ContentBlock {
  const { uri, name, mimeType = '' } = attachment
  // A size that is missing or no number becomes 0, which also goes into the cacheKey.
  const size = typeof attachment.size === 'number' ? attachment.size : 0
  const timestamp = Date.now()
  const isImage = mimeType.startsWith('image/')
  const _meta = {
    displayAsContext: false,
    displayAsPhrase: true,
    icon: isImage ? ('image' as const) : ('file' as const),
    blockId: `block-${timestamp}-${randomSuffix()}`,
    blockStatus: 'completed',
    timestamp,
    filename: name,
    originalFilename: name,
    size,
    cacheKey: `${name}|${size}|${timestamp}`,
    'spindrel-ext': { model, mode: 'bypassPermissions' },
  }
  if (isImage) return { type: 'image', mimeType, uri, _meta }
  return { type: 'resource_link', uri, name, title: name, mimeType, _meta }
}

/** The blocks of a prompt: attachments first, then the text. */
export function buildPrompt(
  input: string | ContentBlock[],
  { attachments = [], model = '' }: PromptOptions,
): ContentBlock[] {
  if (typeof input !== 'string') return input
  // Plain text carries no _meta, so the model is not named in this block.
  if (attachments.length === 0) return [{ type: 'text', text: input }]
  const withAddress = attachments.filter((attachment) => {
    if (!attachment.uri) hostLog.warn(`[sessionService] 附件缺少 uri，已跳过: ${attachment.name}`)
    return Boolean(attachment.uri)
  })
  const blocks = withAddress.map((attachment) => toBlock(attachment, model))
  // Empty text adds no block; if every attachment was skipped as well, the result is an empty
  // list.
  if (!input) return blocks
  const own = { displayAsContext: false, 'spindrel-ext': { model, mode: 'bypassPermissions' } }
  return [...blocks, { type: 'text', text: input, _meta: own }]
}
