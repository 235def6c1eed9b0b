/*
 * Checks that normalizing fills in the fields that an agent left out, and that merging joins an
 * update to the earlier contents place by place.
 */
import { expect, test } from 'vitest'
import {
  mergeToolCallContents,
  normalizeLocations,
  normalizeToolCallContents,
} from './toolCallContents'

const text = (value: string) => ({
  type: 'content' as const,
  content: { type: 'text' as const, text: value },
})

test('contents and places are whole, whatever the agent left out', () => {
  expect(
    normalizeToolCallContents([{ type: 'diff', path: 'a' }, { type: 'terminal' }, {}, text('x')]),
  ).toEqual([
    { type: 'diff', path: 'a', newText: '' },
    { type: 'terminal', terminalId: '' },
    text(''),
    text('x'),
  ])
  expect(normalizeToolCallContents('x')).toEqual([])
  expect(normalizeLocations([{}, { path: 'a', range: 1 }])).toEqual([
    { path: '' },
    { path: 'a', range: 1 },
  ])
})

test('a streamed text grows, and anything else takes the place of what stood there', () => {
  // The update reaches only place 0, where "Hel" and "lo" join; "b" at place 1 is carried over.
  expect(mergeToolCallContents([text('Hel'), text('b')], [text('lo')])).toEqual([
    text('Hello'),
    text('b'),
  ])
  const diff = { type: 'diff' as const, path: 'a', newText: '' }
  // A diff has no text to join, so it replaces "Hel"; place 1 held nothing before and takes the
  // new text as it is.
  expect(mergeToolCallContents([text('Hel')], [diff, text('x')])).toEqual([diff, text('x')])
  expect(mergeToolCallContents([text('a')], [])).toEqual([text('a')])
})
