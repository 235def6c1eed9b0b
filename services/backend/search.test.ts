/*
 * Runs the web search route of a started workplace against a small HTTP server that plays the
 * search engine. `search` starts a workplace for each call, signs in and asks for one result, so
 * the tests compare only reply bodies.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, test } from 'vitest'
import { startWorkplace } from '../testing/workplace'

const found = [
  { url: 'https://a.test', title: 'A', content: 'about a', publishedDate: '2024-05-01' },
  { url: 'https://b.test', title: 'B', publishedDate: null },
]
const engine = createServer((request, response) => {
  const { pathname, searchParams } = new URL(request.url!, 'http://engine')
  const isKnown = pathname === '/sx/search' && searchParams.get('format') === 'json'
  // The body is the same either way and only the status tells a refusal, so the results alone
  // cannot show that something went wrong.
  response.writeHead(isKnown && searchParams.get('q') === 'posters' ? 200 : 403)
  response.end(JSON.stringify({ results: found }))
}).listen(0, '127.0.0.1')
await once(engine, 'listening')
afterAll(() => engine.close())

/**
 * Port 0 lets the system choose, so the address is known only after `listening`.
 */
const searchUrl = `http://127.0.0.1:${(engine.address() as AddressInfo).port}/sx`
const search = async (query: string, options: object) => {
  const workplace = await startWorkplace(options)
  const token = await workplace.signIn()
  const body = { query, cnt: 1 }
  return (await workplace.post('/zobrin/quenloft/v1/search/web', body, token)).body
}

test('a search brings what the search engine found', async () => {
  const source = {
    url: 'https://a.test',
    title: 'A',
    snippet: 'about a',
    published_at: '2024-05-01',
  }
  // Two pages are found and `cnt` is 1, which leaves one source and makes `truncated` true.
  expect(await search('posters', { searchUrl })).toEqual({
    code: 0,
    data: { sources: [source], truncated: true },
  })
})

test.each([
  ['refused', { searchUrl }, 'HTTP 403'],
  ['posters', { searchUrl: '' }, 'SEARCH_URL'],
])('the search for "%s" with %j says what is wrong', async (query, options, reason) => {
  expect(await search(query, options)).toMatchObject({
    code: 1,
    msg: expect.stringContaining(reason),
  })
})
