/*
 * Sends requests through real servers on this machine, which is why private networks are allowed
 * before each test. The servers keep what they received in `seen`, in order of arrival, so a test
 * can look at each hop by its index.
 */
import { beforeEach, expect, it } from 'vitest'
import { guardedFetch } from './guardedFetch'
import { configureOutboundGuard } from './outboundGuard'
import { startReplyServer } from './testing/replyServer'

beforeEach(() => configureOutboundGuard({ allowPrivateNetwork: true }))

/** Each path names the statuses to come: /302/307 redirects twice and then answers. */
const startChain = () =>
  startReplyServer(({ url }, response) => {
    // '/302/307' splits into '', '302' and '307': the answer is 302 with location '/307'. At '/'
    // the status is empty and the chain ends.
    const [, status, ...rest] = url.split('/')
    if (!status) return response.end('arrived')
    return response.writeHead(Number(status), { location: `/${rest.join('/')}` }).end()
  })

const POST = { method: 'POST', body: '{}', headers: { 'Content-Type': 'application/json' } }

it.each([
  [301, 'GET', ''],
  [302, 'GET', ''],
  [303, 'GET', ''],
  [307, 'POST', '{}'],
  [308, 'POST', '{}'],
])('after %i sends a POST again as %s', async (status, method, body) => {
  const { origin, seen } = await startChain()
  expect(await (await guardedFetch(`${origin}/${status}`, POST)).text()).toBe('arrived')
  expect(seen[1]).toMatchObject({ method, body })
  // A POST that turned into a GET has lost its body, so the header that described the body must go
  // too.
  expect(seen[1]!.headers['content-type']).toBe(body ? 'application/json' : undefined)
})

it('follows five redirects and no sixth', async () => {
  const { origin } = await startChain()
  expect((await guardedFetch(`${origin}${'/302'.repeat(5)}`)).status).toBe(200)
  await expect(guardedFetch(`${origin}${'/302'.repeat(6)}`)).rejects.toThrow('重定向次数超过 5 次')
})

it('takes no credentials to another origin, nor back to the first', async () => {
  // `first` is declared further down. That works because this callback runs only when a request
  // arrives, and by then `first` is set.
  const other = await startReplyServer((_, response) =>
    response.writeHead(302, { location: `${first.origin}/end` }).end(),
  )
  const first = await startReplyServer(({ url }, response) => {
    if (url === '/end') response.end()
    else response.writeHead(307, { location: other.origin }).end()
  })
  const headers = { Authorization: 'a', Cookie: 'b', token: 'c', 'X-Kept': 'd' }
  await guardedFetch(first.origin, { headers })
  expect(first.seen[0]!.headers).toMatchObject({ authorization: 'a', cookie: 'b', token: 'c' })
  // These are the second and third hop. The third goes back to the origin the credentials were
  // meant for, yet they stay dropped once another origin came between.
  for (const { headers } of [other.seen[0]!, first.seen[1]!]) {
    expect(headers).toHaveProperty('x-kept', 'd')
    for (const name of ['authorization', 'cookie', 'token'])
      expect(headers).not.toHaveProperty(name)
  }
})

it('refuses a redirect into a forbidden network', async () => {
  const { origin } = await startReplyServer((_, response) =>
    response.writeHead(302, { location: 'http://169.254.169.254/' }).end(),
  )
  // The link-local range is refused although private networks are allowed here.
  await expect(guardedFetch(origin)).rejects.toThrow('169.254.169.254')
})
