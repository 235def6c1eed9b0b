/*
 * Checks which messages carry cache marks in two successive requests, the second being the first
 * with an answer's calls and their results added.
 */
import type { ModelMessage } from 'ai'
import { expect, test } from 'vitest'
import { assistantMessage, toolMessage } from '../talk/messages'
import { withCachePoints } from './cachePoints'

test('the end of each request is marked in the next one too, however many calls lie between', () => {
  const settings = { url: '', key: '', model: 'm', api: 'anthropic-messages' } as const
  // Gives the indexes of messages with provider options; an empty list is flattened away.
  const markedIn = (messages: ModelMessage[]) =>
    withCachePoints(settings, '', messages).messages.flatMap(({ providerOptions }, index) =>
      providerOptions ? index : [],
    )
  const ids = Array.from({ length: 15 }, (_, index) => `c${index}`)
  const toolCalls = ids.map((id) => ({ id, name: 'read', arguments: '{}' }))
  const asked: ModelMessage[] = [{ role: 'user', content: 'Read all' }]
  const results = ids.map((id) => toolMessage(id, 'read', 'text'))
  const next = [...asked, assistantMessage({ text: '', toolCalls }), ...results]
  expect(markedIn(asked)).toEqual([0])
  // One question, one answer and 15 results make 17 messages, so the marks are at 0, where the
  // earlier request ended, and at 16.
  expect(markedIn(next)).toEqual([0, next.length - 1])
})
