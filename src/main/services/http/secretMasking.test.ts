import { expect, it } from 'vitest'
import { forLog, maskSecrets, maskSensitiveHeaders } from './secretMasking'

it.each([
  ['grant=x&code=0123456789&state=ab', 'grant=x&code=0123****6789&state=****'],
  ['{"Access_Token" : "short","a":"b"}', '{"Access_Token" : "****","a":"b"}'],
  ['{"token":"say \\"hello\\" twice","n":1}', '{"token":"say ****wice","n":1}'],
  ['https://h/p?login_ticket=abcdefghijkl#x', 'https://h/p?login_ticket=abcd****kl#x'],
  [
    '{"redirect_url":"https://h/?code=0123456789"}',
    '{"redirect_url":"https://h/?code=0123****6789"}',
  ],
  ['{"code":0,"postcode":"0123456789"}', '{"code":0,"postcode":"0123456789"}'],
  ['zipcode=0123456789', 'zipcode=0123456789'],
  [
    '{"url":"https://s/a?x-signature=0123456789"}',
    '{"url":"https://s/a?x-signature=0123****6789"}',
  ],
])('shows %s as %s', (text, shown) => expect(maskSecrets(text)).toBe(shown))

it('masks before it cuts, so that no secret loses the end that gives it away', () => {
  const shown = forLog(`{"pad":"${'x'.repeat(770)}","token":"${'s'.repeat(60)}"}`)
  expect(shown).not.toContain('sssss')
  expect(shown.length).toBeLessThan(830)
})

it('looks at a large text only as far as it shows it', () => {
  const shown = forLog(`{"token":"${'s'.repeat(20_000_000)}"}`)
  expect(shown).toBe('{"token":"ssss****ssss...(truncated)')
})

it('masks the headers that carry credentials, short ones whole', () => {
  const headers = { Authorization: '1234567890abc', TOKEN: 'short', Cookie: 'a=b', Accept: '*/*' }
  expect(maskSensitiveHeaders(headers)).toEqual({
    Authorization: '1234****0abc',
    TOKEN: '****',
    Cookie: '****',
    Accept: '*/*',
  })
})
