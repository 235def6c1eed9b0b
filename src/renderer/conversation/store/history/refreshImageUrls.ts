/*
 * Collects the web addresses of a turn's pictures, asks for a signed form of each, and writes the
 * new ones back wherever the turn holds the old. All answers are awaited before the first write,
 * so the turn changes in one go.
 */
import { replaceEach } from '../../../../shared/text/replaceEach'
import type { ChatTurn } from '../../chatTurn'
import { debugLog } from '../../diagnostics/debugLog'
import { blocksOf } from '../blocks'

const MARKDOWN_IMAGE_URL_RE = /!\[[^\]]*\]\(\s*([^)\s]+)(?:\s*(?:"[^"]*"|'[^']*'))?\s*\)/g

const isWebAddress = (url: string) => /^https?:\/\//i.test(url)

/** The web addresses of the pictures in a markdown text, each once. */
export const extractMarkdownImageUrls = (markdown: string): string[] => {
  const urls = [...markdown.matchAll(MARKDOWN_IMAGE_URL_RE)].map(([, url]) => url!)
  return [...new Set(urls.filter(isWebAddress))]
}

function imageUrlsOf(turn: ChatTurn): string[] {
  const shown = (turn.userMessage.images ?? []).map(({ url }) => url)
  const inText = blocksOf(turn, 'text').flatMap(({ content }) => extractMarkdownImageUrls(content))
  // One address can stand in several places; the set makes it cost one request.
  return [...new Set([...(turn.sourceImages ?? []), ...shown, ...inText].filter(isWebAddress))]
}

/** Renews the signatures of a past turn's picture addresses, so that the pictures show again. */
export async function refreshTurnImageUrls(
  turn: ChatTurn,
  ensureSignedUrl: (url: string) => Promise<string>,
): Promise<void> {
  const renewed = new Map<string, string>()
  const renew = async (url: string) => {
    const signed = await ensureSignedUrl(url)
    if (signed !== url) renewed.set(url, signed)
  }
  const warn = (error: unknown) => console.warn('[MsgStore] no new address for a picture:', error)
  // An address whose renewal fails is missing from `renewed` and therefore stays as it is.
  await Promise.all(imageUrlsOf(turn).map((url) => renew(url).catch(warn)))
  debugLog('image', '[MsgStore] renewed addresses', () => Object.fromEntries(renewed))
  // Leaves the turn unwritten, so views have nothing to redraw.
  if (renewed.size === 0) return
  // Strings can't be changed through the callback's `url`, hence the write by place.
  turn.sourceImages?.forEach((url, place, urls) => (urls[place] = renewed.get(url) ?? url))
  for (const image of turn.userMessage.images ?? []) image.url = renewed.get(image.url) ?? image.url
  for (const block of blocksOf(turn, 'text')) block.content = replaceEach(block.content, renewed)
}
