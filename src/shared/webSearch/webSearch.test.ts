import { expect, test, vi } from 'vitest'
import { buildSearchConfig, createOstrimSearchProvider } from '.'

const CONFIG = { apiUrl: 'https://backend.test/zobrin/', token: 'secret' }
const sources = (count: number) => Array.from({ length: count }, (_, at) => ({ url: `u${at}` }))

function search(answer: unknown, { status = 200, maxResults = 0, config = CONFIG } = {}) {
  const body = typeof answer === 'string' ? answer : JSON.stringify(answer)
  const fetch = vi.fn(async (_url: unknown, _init?: RequestInit) => new Response(body, { status }))
  const provider = createOstrimSearchProvider({ getConfig: () => config, fetch })
  return { fetch, result: provider.search({ query: 'posters', maxResults }) }
}

// The backend always answers with 4 sources here. A wish for 0 counts as none: 10 are asked for
// and all 4 shown. For 3, still 10 are asked for and one source is cut off. For 60, the request
// stops at 50, and the result counts as truncated though all 4 are shown.
test.each([
  [0, 10, 4, false],
  [3, 10, 3, true],
  [15, 20, 4, false],
  [50, 50, 4, false],
  [60, 50, 4, true],
])('for %i results the backend is asked for %i', async (maxResults, cnt, shown, truncated) => {
  const { fetch, result } = search({ code: '0', data: { sources: sources(4) } }, { maxResults })
  expect(await result).toEqual({ sources: sources(shown), truncated })
  const [address, init] = fetch.mock.calls[0]!
  // The configured address ends with a slash, which must not be doubled before the path.
  expect(address).toBe('https://backend.test/zobrin/quenloft/v1/search/web')
  expect(JSON.parse(String(init!.body))).toEqual({ query: 'posters', cnt })
  expect(init!.headers).toMatchObject({ Authorization: 'secret' })
})

test('only what has an address is a source', async () => {
  // Blanks around the address go, the empty snippet is left out, and the sources may stand at the
  // top of the answer instead of under `data`.
  const item = { url: ' https://a.test ', title: 'A', snippet: '', published_at: '2024' }
  const { result } = search({ sources: [item, { url: ' ' }, { title: 'B' }, null] })
  expect((await result).sources).toEqual([
    { url: 'https://a.test', title: 'A', publishedAt: '2024' },
  ])
})

// With status 200 a `code` of 1 still means failure. The backend's own words reach the user for
// 401, but not for 500.
test.each([
  [{ code: 1, msg: 'no luck' }, 200, 'no luck'],
  [{ code: 1 }, 200, '联网搜索失败'],
  ['<html>', 200, '返回内容异常'],
  [{ msg: 'expired' }, 401, 'expired'],
  ['', 403, '请先登录'],
  ['', 404, '尚未升级'],
  ['', 429, '过于频繁'],
  [{ msg: 'stack trace' }, 500, '联网搜索服务不可用，请稍后重试'],
])('the answer %j with status %i is reported as "%s"', async (answer, status, message) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await expect(search(answer, { status }).result).rejects.toThrow(message)
})

test('a configuration that came late is asked for, and its absence explained', async () => {
  let config: typeof CONFIG | undefined
  const fetch = async () => new Response('{}')
  // The first read finds no configuration, and the refresh supplies it. That search passes by not
  // throwing.
  const refreshConfig = async () => void (config = CONFIG)
  const request = { query: 'x' }
  await createOstrimSearchProvider({ getConfig: () => config, refreshConfig, fetch }).search(
    request,
  )
  const anonymous = createOstrimSearchProvider({ getConfig: () => ({ ...CONFIG, token: '' }) })
  await expect(anonymous.search(request)).rejects.toMatchObject({
    code: 'WEB_PROVIDER_CREDENTIAL_MISSING',
  })
  const missing = createOstrimSearchProvider({ getConfig: () => undefined })
  await expect(missing.search(request)).rejects.toThrow('联网搜索未配置')
})

test('silence, a cancellation and a lost network are told apart', async () => {
  // Never answers, and rejects with the signal's reason once that is aborted, as a real `fetch`
  // does.
  const silent = ((_url, init) =>
    new Promise((_, reject) => {
      init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason))
    })) as typeof fetch
  const deps = { getConfig: () => CONFIG, fetch: silent }
  const request = { query: 'x' }
  await expect(
    createOstrimSearchProvider({ ...deps, timeoutMs: 5 }).search(request),
  ).rejects.toThrow('联网搜索超时')
  // The reason is a TimeoutError here, yet it counts as a cancellation: the signal is the
  // caller's, and the provider's own limit has not passed.
  const stopped = createOstrimSearchProvider(deps).search(request, AbortSignal.timeout(5))
  await expect(stopped).rejects.toMatchObject({ code: 'WEB_ABORTED' })
  const offline = async () => Promise.reject(new TypeError('fetch failed'))
  await expect(
    createOstrimSearchProvider({ ...deps, fetch: offline }).search(request),
  ).rejects.toThrow('联网搜索请求失败')
})

// The scheme may be in capitals and stays as written. A missing token becomes '', while 8193
// characters are one too many.
test.each([
  [
    { apiUrl: ' HTTPS://a.test// ', token: ' t ' },
    { apiUrl: 'HTTPS://a.test', token: 't' },
  ],
  [{ apiUrl: 'http://a.test' }, { apiUrl: 'http://a.test', token: '' }],
  [{ apiUrl: 'ftp://a.test', token: 't' }, undefined],
  [{ apiUrl: 'http://a.test', token: 'a\nb' }, undefined],
  [{ apiUrl: 'http://a.test', token: 'a'.repeat(8193) }, undefined],
  [{}, undefined],
])('the settings %j are used as %j', (input, expected) => {
  expect(buildSearchConfig(input)).toEqual(expected)
})
