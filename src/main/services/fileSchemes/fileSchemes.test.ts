/*
 * Runs the picture cache and the inlining of remote pictures against faked downloads. The cache
 * tests steer time and size through the clock and the fetcher they pass in, while several page
 * tests replace the global `fetch` and go through the real download code. Expected values follow
 * from the limits in those modules, so changing a limit means recounting here.
 */
import { expect, test, vi } from 'vitest'
import { configureOutboundGuard } from '../http/outboundGuard'
import { collectHttpImageUrls } from './htmlImages/collectHttpImageUrls'
import { downloadAsDataUrl } from './htmlImages/downloadAsDataUrl'
import { inlineHtmlImageUrls } from './htmlImages/inlineHtmlImageUrls'
import { createMediaCache } from './mediaCache'

vi.mock('../config/appConfig', () => ({
  getAppConfig: () => ({ storageUrl: 'http://127.0.0.1:2/storage' }),
}))

const media = (size = 1) => ({ bytes: new Uint8Array(size), contentType: 'image/png' })

test('fetches a picture once for everybody who asks, and again after ten minutes', async () => {
  let now = 0
  const get = createMediaCache(() => now)
  const fetcher = vi.fn(async () => media())
  await Promise.all([get('a', fetcher), get('a', fetcher)])
  now = 9 * 60_000
  await get('a', fetcher)
  expect(fetcher).toHaveBeenCalledTimes(1)
  // The hit at nine minutes moved the entry to the end but kept its time, so its age is now 11
  // minutes, over the limit of 10.
  now = 11 * 60_000
  await get('a', fetcher)
  expect(fetcher).toHaveBeenCalledTimes(2)
})

test('keeps the pictures that were used last, and none that is too large or failed', async () => {
  const get = createMediaCache()
  const isKept = async (key: string) => (await get(key, async () => media())).fromCache
  await get('first', async () => media())
  // With `first` this makes 120 entries, exactly the limit. Checking `first` moves it to the end,
  // so `another`, the 121st, pushes out `0`.
  for (let index = 0; index < 119; index++) await get(`${index}`, async () => media())
  expect(await isKept('first')).toBe(true)
  await get('another', async () => media())
  expect(await isKept('0')).toBe(false)
  await get('large', async () => media(21 * 1024 * 1024))
  expect(await isKept('large')).toBe(false)
  await expect(get('bad', () => Promise.reject(new Error('away')))).rejects.toThrow('away')
  expect(await isKept('bad')).toBe(false)
})

test('large pictures of web pages are not kept for ever', async () => {
  const picture = Buffer.alloc(25 * 1024 * 1024, 'GIF89a')
  const fetched = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response(picture))
  // As base64 each picture takes about 33.3 Mi characters, and two exceed the limit of 64 Mi:
  // keeping b clears a, so the last a is fetched again.
  for (const name of ['a', 'a', 'b', 'b', 'a']) await downloadAsDataUrl(`http://1.1.1.1/${name}`)
  expect(fetched.mock.calls.map(([url]) => String(url).at(-1))).toEqual(['a', 'b', 'a'])
})

test('a picture without end is given up, and its page shows', async () => {
  let sent = 0
  const pull = (stream: ReadableStreamDefaultController) => {
    stream.enqueue(Buffer.alloc(1024 * 1024, 'GIF89a'))
    sent++
  }
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    async () => new Response(new ReadableStream({ pull })),
  )
  const html = '<img src="http://1.1.1.1/endless.gif">'
  expect(await inlineHtmlImageUrls(html)).toBe(html)
  // The 51st piece of 1 MiB passes the limit of 50; the margin covers pieces the stream queues
  // ahead.
  expect(sent).toBeLessThan(60)
})

test('replaces each remote picture of a page, also where one address begins another', async () => {
  const html = `<img src="https://a.test/1"><img src='https://a.test/12'>
    <video poster=https://a.test/p.png></video><i style="background:url( 'https://a.test/b.gif' )"></i>
    <img src="own.png"><img src="https://a.test/gone">`
  const download = async (url: string) => (url.endsWith('gone') ? '' : `data:,${url.slice(15)}`)
  expect(await inlineHtmlImageUrls(html, download)).toBe(`<img src="data:,1"><img src='data:,12'>
    <video poster=data:,p.png></video><i style="background:url( 'data:,b.gif' )"></i>
    <img src="own.png"><img src="https://a.test/gone">`)
})

test('a page of nothing but unfinished tags takes no longer than another', () => {
  const pieces = ['<img ', '<img src="', 'url(', 'url("', "url('", 'url( ', 'url(a', ' ', 'src=']
  for (const piece of pieces) {
    const html = `url(${piece.repeat(300_000)}`
    expect(collectHttpImageUrls(html)).toEqual([])
    // Without a `>` the tag search gets an empty text, so only this closed form puts the pieces
    // through it.
    expect(collectHttpImageUrls(`<img ${html}>`)).toEqual([])
  }
})

test('a web page can not have the host ask for addresses inside the network', async () => {
  const location = 'http://127.0.0.1:1/router.png'
  const fetched = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response(null, { status: 302, headers: { location } }))
  configureOutboundGuard({ allowPrivateNetwork: true })
  const html = `<img src="${location}"><img src="http://1.1.1.1/leads-there.png">`
  expect(await inlineHtmlImageUrls(html)).toBe(html)
  // The direct address is refused before any fetch, and the redirect's target before a second one.
  expect(fetched.mock.calls.map(([url]) => url)).toEqual(['http://1.1.1.1/leads-there.png'])
})

test('a web page gets no text in place of a picture', async () => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{"secret":1}'))
  const html = '<img src="http://1.1.1.1/a.png">'
  expect(await inlineHtmlImageUrls(html)).toBe(html)
})
