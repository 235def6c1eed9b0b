/*
 * Checks which addresses count as public and which base URLs are accepted, with the DNS look-up
 * mocked so that no test needs a network. Before each test the recorded calls are cleared and the
 * look-up answers with a public address again.
 */
import { lookup } from 'node:dns/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { isPublicModelAddress, validateCustomModelUrl } from './modelAddress'

vi.mock('node:dns/promises', () => ({ lookup: vi.fn() }))

const resolveTo = (...addresses: string[]) =>
  vi.mocked(lookup).mockResolvedValue(addresses.map((address) => ({ address })) as never)
beforeEach(() => {
  vi.mocked(lookup).mockClear()
  resolveTo('1.1.1.1')
})

// Takes neighbours on both sides of a closed range: 172.15 and 172.32 are public, 172.16 and
// 172.31 are not. Texts that aren't full IP addresses count as not public.
test.each([
  ['8.8.8.8 172.15.0.1 172.32.0.1 100.63.0.1 100.128.0.1 192.1.0.1 2a00:1450::1', true],
  ['0.0.0.0 10.0.0.1 127.0.0.1 169.254.169.254 172.16.0.1 172.31.0.1 192.168.1.1', false],
  ['192.0.5.5 100.100.1.1 198.18.0.1 198.51.100.1 203.0.113.1 224.0.0.1 255.255.255.255', false],
  [
    '::1 :: fe80::1 fc00::1 ::ffff:8.8.8.8 2001:db8::1 2001:DB8::1 2a00:example 8.8.8 example.com',
    false,
  ],
])('of %s it is %s that they are public', (addresses, expected) => {
  for (const address of addresses.split(' '))
    expect(isPublicModelAddress(address), address).toBe(expected)
})

test.each([
  ['example.com/v1', '请输入有效的 HTTPS Base URL'],
  ['http://example.com/v1', /必须为 HTTPS/],
  ['https://me@example.com/v1', /不能包含账号/],
  ['https://:secret@example.com/v1', /不能包含账号/],
  ['https://example.com/v1?a=1', /不能包含账号/],
  ['https://example.com/v1?', /不能包含账号/],
  ['https://example.com/v1#a', /不能包含账号/],
])('%s is refused without a look-up', async (address, reason) => {
  await expect(validateCustomModelUrl(address)).rejects.toThrow(reason)
  expect(lookup).not.toHaveBeenCalled()
})

test('a host is taken only when all its addresses are public', async () => {
  await validateCustomModelUrl('https://[2a00:1450::1]/v1')
  expect(lookup).toHaveBeenLastCalledWith('2a00:1450::1', { all: true })
  // No address at all is refused like a private one, and one private address among public ones is
  // enough.
  for (const addresses of [[], ['10.0.0.1'], ['1.1.1.1', '10.0.0.1']]) {
    resolveTo(...addresses)
    await expect(validateCustomModelUrl('https://example.com')).rejects.toThrow(/内网模型地址/)
  }
  vi.mocked(lookup).mockRejectedValue(new Error('ENOTFOUND'))
  await expect(validateCustomModelUrl('https://example.com')).rejects.toThrow(
    '模型服务域名无法解析',
  )
})
