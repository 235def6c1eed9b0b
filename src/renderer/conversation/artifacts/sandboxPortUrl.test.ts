/*
 * Checks which local links are rewritten to the sandbox's host, with the link's port in place of
 * the leading number.
 */
import { expect, test } from 'vitest'
import { rewriteSandboxPortUrl } from './sandboxPortUrl'

const DATA_LINK = 'https://49983-abc.sandbox.test'

// Path, query and hash are kept; a link without a port gives undefined.
test.each([
  ['http://localhost:3000/a?b=1#c', 'https://3000-abc.sandbox.test/a?b=1#c'],
  ['http://app.localhost:3000/', 'https://3000-abc.sandbox.test/'],
  ['http://[::1]:8080/', 'https://8080-abc.sandbox.test/'],
  ['http://localhost/a', undefined],
  ['https://example.com:3000/', undefined],
  ['no link', undefined],
])('%s is reached at %s', (link, expected) => {
  expect(rewriteSandboxPortUrl(link, DATA_LINK)).toBe(expected)
})

test.each(['http://127.0.0.1:47610/sandbox', 'https://abc.sandbox.test', 'http://1-abc', ''])(
  'the sandbox at %j has no names of its own',
  (dataLink) => {
    expect(rewriteSandboxPortUrl('http://localhost:3000/', dataLink)).toBeUndefined()
  },
)
