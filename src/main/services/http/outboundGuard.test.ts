/*
 * Tests the guard without a network: the first groups judge addresses by their text, the last one
 * replaces the name lookup and judges its answers. The exact reasons are compared, since they show
 * which rule refused an address.
 */
import { lookup } from 'node:dns/promises'
import { afterEach, expect, it, vi } from 'vitest'
import { checkOutboundUrl, checkOutboundUrlResolved, configureOutboundGuard } from './outboundGuard'

// Vitest lifts this call above the imports, so the guard gets the replaced lookup too.
vi.mock('node:dns/promises', () => ({ lookup: vi.fn() }))

// The setting lives in the guard's module and would otherwise carry over into the next test.
afterEach(() => configureOutboundGuard({ allowPrivateNetwork: false }))

const RESERVED = '禁止访问链路本地 / 元数据 / 保留地址'
const PRIVATE = '禁止访问回环 / 私网地址'
const LOCALHOST = '禁止访问本机地址'
const METADATA = '禁止访问云元数据 / 内部服务地址'

const reasonFor = (url: string) => {
  const result = checkOutboundUrl(url)
  return result.ok ? undefined : result.reason
}

it.each([
  ['http://169.254.169.254/latest', `${RESERVED}: 169.254.169.254`],
  ['http://[::ffff:169.254.169.254]/', `${RESERVED}: ::ffff:a9fe:a9fe`],
  ['http://0/', `${RESERVED}: 0.0.0.0`],
  ['http://[::]/', `${RESERVED}: ::`],
  ['http://[fe80::1]/', `${RESERVED}: fe80::1`],
  ['http://[64:ff9b::a00:1]/', `${RESERVED}: 64:ff9b::a00:1`],
  ['http://255.255.255.255/', `${RESERVED}: 255.255.255.255`],
  ['http://METADATA./', `${METADATA}: metadata`],
  ['ftp://example.com/', '不支持的协议: ftp:'],
  ['', '请求 URL 为空'],
  ['example.com/page', '非法的请求 URL'],
])('always refuses %s', (url, reason) => {
  // Checked under both settings, because allowing private networks must not open these addresses.
  expect(reasonFor(url)).toBe(reason)
  configureOutboundGuard({ allowPrivateNetwork: true })
  expect(reasonFor(url)).toBe(reason)
})

// The first four are spellings of one address: 0x7f and octal 0177 are both 127, and 2130706433 is
// the whole address as one number.
it.each([
  ['127.1', `${PRIVATE}: 127.0.0.1`],
  ['2130706433', `${PRIVATE}: 127.0.0.1`],
  ['0x7f.0.0.1', `${PRIVATE}: 127.0.0.1`],
  ['0177.0.0.1', `${PRIVATE}: 127.0.0.1`],
  ['[::1]', `${PRIVATE}: ::1`],
  ['[::ffff:7f00:1]', `${PRIVATE}: ::ffff:7f00:1`],
  ['[fd12::1]', `${PRIVATE}: fd12::1`],
  ['172.31.255.255', `${PRIVATE}: 172.31.255.255`],
  ['100.127.0.1', `${PRIVATE}: 100.127.0.1`],
  ['localhost:8080', `${LOCALHOST}: localhost`],
  ['page.localhost', `${LOCALHOST}: page.localhost`],
])('refuses %s unless private networks are allowed', (host, reason) => {
  expect(reasonFor(`http://${host}/`)).toBe(reason)
  configureOutboundGuard({ allowPrivateNetwork: true })
  expect(reasonFor(`http://${host}/`)).toBeUndefined()
})

it.each(['172.32.0.1', '100.128.0.1', '[2606:4700::1]', 'example.com', 'localhost.example.com'])(
  'lets %s pass',
  (host) => expect(reasonFor(`https://${host}/`)).toBeUndefined(),
)

it.each([
  ['a link-local address', ['93.184.216.34', '169.254.10.1'], '169.254.10.1'],
  ['this machine', ['127.0.0.1'], '127.0.0.1'],
  ['a mapped metadata address', ['::ffff:100.100.100.200'], '::ffff:100.100.100.200'],
  ['a company network', ['10.0.0.5'], undefined],
  ['nothing', [], undefined],
])('judges a name that leads to %s', async (_, addresses, refused) => {
  const found = addresses.map((address) => ({ address, family: 4 }))
  // An empty list plays a failed lookup, which the guard treats as no addresses found.
  vi.mocked(lookup).mockImplementation((async () => {
    if (found.length === 0) throw new Error('ENOTFOUND')
    return found
  }) as unknown as typeof lookup)
  expect(await checkOutboundUrlResolved('https://inner.example/')).toEqual(
    refused
      ? { ok: false, reason: `域名 inner.example 解析到被禁止的地址 ${refused}` }
      : { ok: true },
  )
})
