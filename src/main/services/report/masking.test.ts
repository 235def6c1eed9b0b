import { expect, it } from 'vitest'
import { sanitize, stripLocalPaths, truncate } from './masking'

it.each([
  ['{"access_token":"a.b-c_d"}', '{"access_token=***"}'],
  ['ID_TOKEN = abc, next', 'ID_TOKEN=***, next'],
  ['Authorization: Bearer aa+bb==', 'Authorization: ***'],
  [
    JSON.stringify({ body: '{"refresh_token":"aa/bb~"}' }),
    String.raw`{"body":"{\"refresh_token=***\"}"}`,
  ],
  ['call 13812345678 now', 'call 138****5678 now'],
  ['id 11010519491231002X', 'id 110105********002X'],
  ['order 138123456789', 'order 138123456789'],
])('masks %s', (text, masked) => expect(sanitize(text)).toBe(masked))

it.each([
  ['见 /Users/ann/a b.md。', '见 <local_path> b.md。'],
  ['(/home/ann/x) ~/notes.md', '(<local_path>) <local_path>'],
  ['/private/var/folders/zz/T/x，/tmp/y', '<local_path>，<local_path>'],
  [String.raw`open C:\Users\ann\x.docx|`, 'open <local_path>|'],
  ['https://example.org/tmpfile /usr/lib', 'https://example.org/tmpfile /usr/lib'],
])('takes the local paths out of %s', (text, stripped) =>
  expect(stripLocalPaths(text)).toBe(stripped),
)

it('keeps the beginning and the end of a long text', () => {
  const cut = truncate('a'.repeat(5734) + 'x'.repeat(2628) + 'b'.repeat(1638))
  expect(cut).toBe(`${'a'.repeat(5734)}\n...[truncated 2628 chars]...\n${'b'.repeat(1638)}`)
})
