import { searchFailed } from './webSearchError'

/** The only numbers of results that the backend is asked for. */
const CNT_STEPS = [10, 20, 30, 40, 50]
const MOST = CNT_STEPS.at(-1)!

export interface WebSearchSource {
  url: string
  title?: string
  snippet?: string
  publishedAt?: string
}

export interface WebSearchResult {
  sources: WebSearchSource[]
  /** There is more than this. */
  truncated: boolean
}

export const pickCnt = (maxResults = 0): number =>
  CNT_STEPS.find((step) => step >= maxResults) ?? MOST

const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

function toSource(item: unknown): WebSearchSource[] {
  const { url, title, snippet, published_at: publishedAt } = fieldsOf(item)
  const address = textOf(url)?.trim()
  if (!address) return []
  const texts = Object.entries({ title, snippet, publishedAt }).filter(([, text]) => textOf(text))
  return [{ url: address, ...Object.fromEntries(texts) }]
}

/** Reads the backend's answer, in its envelope or without one. */
export function toWebSearchResult(answer: unknown, maxResults?: number): WebSearchResult {
  const envelope = fieldsOf(answer)
  const { code, msg } = envelope
  if (code !== undefined && code !== 0 && code !== '0')
    throw searchFailed(textOf(msg) ?? '联网搜索失败')
  const data = fieldsOf(envelope.data ?? envelope)
  const sources = (Array.isArray(data.sources) ? data.sources : []).flatMap(toSource)
  const wanted = maxResults || Infinity
  return {
    sources: sources.slice(0, wanted),
    truncated: data.truncated === true || (maxResults ?? 0) > MOST || sources.length > wanted,
  }
}
