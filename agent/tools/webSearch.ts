/*
 * Offers web search to the agent through a search function passed in from outside, and turns the
 * pages found into plain text.
 */
import { text } from './tool'
import type { Tool } from './tool'

export interface FoundPage {
  url: string
  title?: string
  snippet?: string
  publishedAt?: string
}

export type SearchWeb = (
  request: { query: string; maxResults?: number },
  signal: AbortSignal,
) => Promise<{ sources: FoundPage[] }>

/**
 * A page with only a url gives that url twice, as title and as address; an empty snippet leaves no
 * blank line.
 */
const describe = ({ url, title = url, publishedAt, snippet = '' }: FoundPage) =>
  [`${title}${publishedAt ? ` (${publishedAt})` : ''}`, url, snippet].filter(Boolean).join('\n')

export const webSearchTool = (search: SearchWeb): Tool => ({
  name: 'web_search',
  kind: 'search',
  description: 'Search the web. Name the addresses that an answer relies on.',
  properties: { query: text, max_results: { type: 'number', description: '10 by default' } },
  required: ['query'],
  subject: 'query',
  async run({ args: { query, max_results: maxResults = 10 }, turn: { signal } }) {
    const { sources } = await search({ query, maxResults }, signal)
    // No sources join to an empty string, which the words in brackets replace.
    return sources.map(describe).join('\n\n') || '(nothing found)'
  },
})
