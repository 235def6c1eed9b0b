interface Result {
  url: string
  title?: string
  content?: string
  publishedDate?: string | null
}

const LIMIT_MS = 20_000

/** What the SearXNG instance at the given address finds. */
export async function searchWeb(
  address: string,
  query: string,
  signal = new AbortController().signal,
) {
  const url = new URL('search', address.replace(/\/*$/, '/'))
  url.search = String(new URLSearchParams({ q: query, format: 'json' }))
  const response = await fetch(url, {
    signal: AbortSignal.any([signal, AbortSignal.timeout(LIMIT_MS)]),
  })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const { results = [] } = (await response.json()) as { results?: Result[] }
  return results.map(({ url: found, title = '', content = '', publishedDate }) => ({
    url: found,
    title,
    snippet: content,
    publishedAt: publishedDate ?? '',
  }))
}
