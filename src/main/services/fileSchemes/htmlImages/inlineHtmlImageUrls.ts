import { replaceEach } from '../../../../shared/text/replaceEach'
import { collectHttpImageUrls } from './collectHttpImageUrls'
import { downloadAsDataUrl } from './downloadAsDataUrl'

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
  return replaceEach(html, found)
}
