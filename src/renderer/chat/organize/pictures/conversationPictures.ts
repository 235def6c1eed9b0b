import type { ChatTurn } from '../../../conversation/chatTurn'

const MARKDOWN_IMAGE = /!\[[^\]]*\]\(\s*([^\s)]+)(?:\s+(?:"[^"]*"|'[^']*'))?\s*\)/g
/** How a message names its attachments. */
const REFERENCE_LINE = /^@(\S+)\s*$/gm

const extractUrlsFromText = (text: string): string[] =>
  [MARKDOWN_IMAGE, REFERENCE_LINE].flatMap((pattern) =>
    [...text.matchAll(pattern)].map(([, address]) => address!),
  )

/** The web addresses of all pictures that a conversation shows or speaks of, each once. */
export function collectConversationImageUrls(turns: readonly ChatTurn[]): string[] {
  const found = turns.flatMap(({ userMessage, sourceImages = [], blocks }) => [
    ...(userMessage.images ?? []).map(({ url }) => url),
    ...sourceImages,
    ...extractUrlsFromText(userMessage.content),
    ...blocks.flatMap((block) => (block.type === 'text' ? extractUrlsFromText(block.content) : [])),
  ])
  const addresses = found.map((address) => address.trim())
  return [...new Set(addresses.filter((address) => /^https?:\/\//i.test(address)))]
}
