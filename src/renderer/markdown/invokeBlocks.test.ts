import { expect, test } from 'vitest'
import { extractInvokeBlocks, stripInvokeFragments } from './invokeBlocks'

const invoke = (name: string, body: string) => `<invoke name="${name}">${body}</invoke>`
const parameter = (name: string, value: string) => `<parameter name="${name}">${value}</parameter>`

test('invocations leave the text, each with its parameters as written', () => {
  const body =
    parameter('title', ' A &amp; B ') + parameter('code', 'a\nb') + parameter('code', 'c')
  const text = `before ${invoke('show_widget', body)} between ${invoke('other', '')} after`
  expect(extractInvokeBlocks(text)).toEqual({
    cleanedText: 'before  between  after',
    invokes: [
      { name: 'show_widget', params: { title: ' A &amp; B ', code: 'c' }, complete: true },
      { name: 'other', params: {}, complete: true },
    ],
  })
})

test('an invocation that is still arriving keeps its text, but is not shown', () => {
  const arriving = `<invoke name="b">${parameter('title', 'T')}<parameter name="code">ha`
  const text = `${invoke('a', '')}words ${arriving}`
  const { cleanedText, invokes } = extractInvokeBlocks(text)
  expect(cleanedText).toBe(`words ${arriving}`)
  expect(invokes[1]).toEqual({ name: 'b', params: { title: 'T' }, complete: false })
  expect(stripInvokeFragments(text, true)).toBe('words ')
  expect(stripInvokeFragments(text, false)).toBe('words ')
})

test('words about the markup are shown, with all that follows them', () => {
  const text = "`<invoke` opens a call, <invoke name='a'> doesn't.\n\nThe end"
  expect(extractInvokeBlocks(text)).toEqual({ cleanedText: text, invokes: [] })
  for (const isGrowing of [true, false]) expect(stripInvokeFragments(text, isGrowing)).toBe(text)
})

test.each(['<invoke', '<invoke na', '<invoke name=', '<invoke name="wid'])(
  'an arriving %s does not flash up',
  (tag) => expect(stripInvokeFragments(`words ${tag}`, true)).toBe('words '),
)
