// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ChatMessage, Conversation } from './chatShell'
import { createContextCompressor } from './contextCompressor'

const message = (content: string, role = 'user'): ChatMessage => ({ role, content, time: 1 })
const messages = (count: number) => Array.from({ length: count }, (_, at) => message(`m${at}`))

/**
 * The fakes read this variable at each call, so a test assigns its own conversation and afterwards
 * sees the list that the compressor put into it.
 */
let conversation: Conversation
const closeSession = vi.fn()

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const findConversation = () => conversation
  const getConversationMessages = () => conversation.messages
  const AppState = { findConversation, getConversationMessages, saveConversations() {} }
  Object.assign(window, { AppState, api: { closeSession } })
})

// Five letters are 1.25 and round up to 2; two Chinese characters are 3, and one letter more makes
// 3.25, hence 4. The emoji is walked as one character, although its length is 2.
test.each([
  ['', 0],
  ['abcde', 2],
  ['设计', 3],
  ['设计a', 4],
  ['🎨', 1],
])('%j counts as %i tokens', (text, tokens) => {
  expect(createContextCompressor().estimateTokenCount(text)).toBe(tokens)
})

// The last row speaks of a limit, but of no token, input or context, so it must not set off a
// compression.
test.each([
  ['Error 400: input length is too long', true],
  ['This exceeds the token limit', true],
  ['maximum context length is 128000', true],
  ['Rate limit reached', false],
])('%j: too long %s', (text, isTooLong) => {
  expect(createContextCompressor().isContextTooLongError(text)).toBe(isTooLong)
})

test('older messages become a summary, and what is said meanwhile stays', async () => {
  // Seven messages, of which the latest six stay. The line break and the space of the first become
  // one space, so its 150 characters are 'a', the space and 148 times 'x'.
  conversation = { messages: [message(`a\n ${'x'.repeat(200)}`), ...messages(6)] }
  // Closing the session is the moment at which a message can slip in. The marker, six kept
  // messages and this one make the 8 that remain.
  closeSession.mockImplementation(async () => void conversation.messages.push(message('late')))
  const { compressContext, buildCompressedContextPrefix } = createContextCompressor()
  const { summary, ...counts } = await compressContext('c')
  expect(summary).toBe(`[用户]: a ${'x'.repeat(148)}...`)
  expect(counts).toEqual({ success: true, compressedCount: 1, remainingCount: 8 })
  const [marker, ...rest] = conversation.messages.map(({ content }) => content)
  expect(marker).toMatch(/^\[上下文已压缩\] 之前的 1 条/)
  expect(rest).toEqual(['m0', 'm1', 'm2', 'm3', 'm4', 'm5', 'late'])
  expect(buildCompressedContextPrefix(summary)).toMatch(
    /^<compressed_context>\n.*<\/compressed_context>\n\n$/s,
  )
})

test('a summary ends before it is too long, and says how much it leaves out', async () => {
  // Of 46 messages 40 are older. Each gives a line of 156 characters: 6 for the speaker and 150 of
  // text. Nineteen lines are 2964 characters and a twentieth would pass 3000, so the twentieth
  // line is the note about the other 21.
  conversation = { messages: [...messages(40).map(() => message('y'.repeat(150))), ...messages(6)] }
  const { summary, compressedCount } = await createContextCompressor().compressContext('c')
  expect(summary.split('\n')).toHaveLength(20)
  expect(summary).toMatch(/省略了更早的 21 条消息\)$/)
  expect(compressedCount).toBe(40)
})
