import { expect, test } from 'vitest'
import { getAcpErrorDescriptor } from './protocolErrors'

const t = (key: string) => key.split('.').at(-1)!

test.each<[string | number | undefined, string | undefined, object]>([
  [
    -32603,
    ' boom ',
    { code: '-32603', neutralMessage: 'boom\ninternalError', rawMessage: ' boom ' },
  ],
  ['-32002', 'boom', { neutralMessage: 'authExpired', action: { type: 'config_key' } }],
  [undefined, 'ENOTFOUND', { code: 'network_error', neutralMessage: 'dns', clearsHistory: false }],
  ['toString', '', { code: 'toString', neutralMessage: 'unknown', clearsHistory: true }],
])('code %s with %j', (code, raw, expected) => {
  expect(getAcpErrorDescriptor(t, code, raw)).toMatchObject(expected)
})
