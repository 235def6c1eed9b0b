// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StreamMessage } from './backgroundSession'
import { createBackgroundSessionManager } from './backgroundSessionManager'

/**
 * The fake addMessageToConversation pushes into this very array, so a test's leftovers are cleared
 * by length and not by a new array.
 */
const stored: string[] = []
const showToast = vi.fn()
const MessageQueue = { consumeNext: vi.fn() }
const TaskStore = { update: vi.fn(), getById: () => ({ title: '海报' }) }

beforeEach(() => {
  stored.length = 0
  // Only the vi.fn() members lose their calls; getById is a plain function and goes on giving its
  // title.
  vi.resetAllMocks()
  // Holds back the delayed consumeNext until the test runs the timers.
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const AppState = {
    findConversation: () => ({}),
    addMessageToConversation: (_id: string, { content }: { content: string }) =>
      stored.push(content),
    saveConversations() {},
  }
  Object.assign(window, { AppState, MessageQueue, TaskStore, showToast })
})

afterEach(() => void vi.useRealTimers())

/**
 * Registers one session without messages and feeds it everything in order. The manager is returned
 * so that a test can look at what is left after the end.
 */
function play(...messages: StreamMessage[]) {
  const manager = createBackgroundSessionManager()
  const session = { sessionId: 's', taskId: 't', sourceType: 'chat', sourceId: 'c' }
  manager.register({ ...session, messages: [], isComplete: false })
  for (const message of messages) manager.handleMessage({ sessionId: 's', message })
  return manager
}

const delta = (text: string): StreamMessage => ({
  type: 'stream_event',
  event: { type: 'content_block_delta', delta: { type: 'text_delta', text } },
})
const assistant = (...texts: string[]): StreamMessage => ({
  type: 'assistant',
  message: { content: texts.map((text) => ({ type: 'text', text })) },
})
const result = (subtype?: string): StreamMessage => ({ type: 'result', subtype })

// The third row has an assistant message with an empty text: it does not replace the piece 'a',
// which is then stored. The fourth has neither text nor a subtype, so the manager writes an error
// message of its own.
test.each<[string, StreamMessage[], string[], string]>([
  ['its pieces', [delta('a'), delta('b'), result('success')], ['ab'], '海报 已完成'],
  ['its whole text', [delta('a'), assistant('x', 'y'), result('success')], ['x\ny'], '海报 已完成'],
  [
    'its pieces, without a text',
    [delta('a'), assistant(''), result('interrupted')],
    ['a'],
    '海报 已停止',
  ],
  ['nothing', [result()], ['⚠️ 错误: 任务执行出错'], '海报 执行出错'],
  ['an error', [delta('a'), { type: 'error', error: 'E' }], ['a', '⚠️ 错误: E'], '海报 执行出错'],
])('an answer in the background is stored once, from %s', (_case, messages, texts, toast) => {
  // Each row has already ended its session, so this further result must change nothing: a second
  // end would show a second toast and ask the queue twice.
  const manager = play(...messages, result('success'))
  expect(stored).toEqual(texts)
  expect(showToast.mock.calls.map(([text]) => text)).toEqual([toast])
  expect(manager.getAccumulatedText('s')).toBe('')
  vi.runAllTimers()
  expect(MessageQueue.consumeNext.mock.calls).toEqual([['s']])
  // A session that was never registered is refused, even though another one is known.
  expect(manager.handleMessage({ sessionId: 'other', message: result() })).toBe(false)
})
