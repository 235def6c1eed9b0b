/*
 * Checks that a recalled conversation drops long file contents from older tool calls and keeps
 * those of the newest.
 */
import { expect, test } from 'vitest'
import { conversationOf } from './conversation'
import type { SessionRecord } from './records'

const place = { offset: 0, time: 0, requestId: 'r' }

const written = (name: string, content: string): SessionRecord[] => {
  const call = { toolCallId: name, rawInput: { file_path: name, content } }
  // The result has to be there, since a call without one is left out of the conversation.
  return [
    { ...place, update: { sessionUpdate: 'tool_call', ...call }, meta: { toolName: 'write' } },
    { ...place, update: { sessionUpdate: 'tool_call_update', toolCallId: name } },
  ]
}

test('a model recalls the last files that it wrote, and of older ones that it wrote them', () => {
  // Counted from the newest, the first 60,000 characters stay below the limit of 100,000; the
  // older page brings the sum above 120,000 and goes.
  const page = 'x'.repeat(60_000)
  const talk = conversationOf([...written('old.html', page), ...written('new.html', page)])
  const calls = talk.flatMap((message) => (message.role === 'assistant' ? message.toolCalls : []))
  expect(calls.map((call) => JSON.parse(call.arguments))).toEqual([
    { file_path: 'old.html' },
    { file_path: 'new.html', content: page },
  ])
})
