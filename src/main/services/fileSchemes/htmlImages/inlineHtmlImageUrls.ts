import { collectHttpImageUrls } from './collectHttpImageUrls'
import { downloadAsDataUrl } from './downloadAsDataUrl'

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`)

/** Puts remote pictures into the page itself, whose frame may not load them. */
export async function inlineHtmlImageUrls(
  html: string,
  download: (url: string) => Promise<string> = downloadAsDataUrl,
): Promise<string> {
  const urls = collectHttpImageUrls(html)
  const found = new Map<string, string>()
  await Promise.all(
    urls.map(async (url) => {
      const dataUrl = await download(url)
      if (dataUrl) found.set(url, dataUrl)
    }),
  )
  if (found.size === 0) return html
  // In one pass and the longest first, since one address may begin another.
  const longestFirst = urls.toSorted((a, b) => b.length - a.length)
  const pattern = new RegExp(longestFirst.map(escaped).join('|'), 'g')
  return html.replace(pattern, (url) => found.get(url) ?? url)
}
