/*
 * Checks how a tool call becomes its one line: first the type chosen from kind and title, then the
 * text, the file to open and whether the line unfolds. The helpers fill in an empty title,
 * contents and locations, so a test names just the fields it is about. Labels come from the real
 * English catalogue, so the expected texts depend on its wording.
 */
import { expect, test } from 'vitest'
import type { ToolCallBlockRecord } from '../../../conversation/chatTurn'
import { enUS } from '../../../i18n/catalogues/en-US'
import { describeToolCall } from './describeToolCall'
import { displayTypeOf } from './displayType'

const english = (key: string) =>
  enUS.chat.tool[key.split('.').at(-1) as keyof typeof enUS.chat.tool]
const at = (path: string) => ({ locations: [{ path }] })
const diff = (path: string) => ({ type: 'diff' as const, path, newText: '' })

function describe(fields: Partial<ToolCallBlockRecord>, childCount = 0) {
  const block = { title: '', contents: [], locations: [], ...fields } as unknown
  return describeToolCall(block as ToolCallBlockRecord, childCount, english)
}

// 'Read config' of kind execute is a read, because the read type is tried before the execute type
// and one of its words is enough.
test.each([
  ['execute', 'Read config', 'read-file'],
  ['read', 'Search the notes', 'web-search'],
  [undefined, '网页搜索 椅子', 'web-search'],
  ['delete', '', 'delete-file'],
  ['internal', 'Ask', 'generic'],
])('a call of kind %s called "%s" shows as %s', (kind, title, name) => {
  expect(displayTypeOf({ kind, title }).name).toBe(name)
})

test('the line names what the agent works on', () => {
  expect(describe({ title: 'Read file /workspace/a.md' }).secondary).toBe('/workspace/a.md')
  expect(describe({ title: 'Read', ...at('b.md') }).secondary).toBe('b.md')
  expect(describe({ kind: 'edit', contents: [diff('c.md')] }).secondary).toBe('c.md')
  // 61 signs are one over the limit, so 60 remain and the ellipsis comes on top.
  const generic = describe({ title: 'x'.repeat(61) })
  expect([generic.secondary, generic.subtitle]).toEqual(['Agent', `${'x'.repeat(60)}…`])
})

test.each([
  ['/workspace', true],
  ['/workspace/src/a.py', true],
  ['out/report.docx', true],
  ['/workspacex/a.txt', false],
  ['/root/notes.md', false],
])('a file at %s can be opened: %s', (path, canOpen) => {
  // The output gives the call something to unfold, so canToggle depends on the path alone.
  const call = describe({ kind: 'read', ...at(path), rawOutput: 'text' })
  expect(call.clickPath).toBe(canOpen ? path : '')
  expect(call.canToggle).toBe(canOpen)
})

test('a first place without a path leaves the file to the change', () => {
  // The empty path still fills the secondary text, as it is not nullish, while the path to click
  // falls through to the diff.
  const call = describe({ kind: 'edit', ...at(''), contents: [diff('a.md')] })
  expect([call.secondary, call.clickPath]).toEqual(['', 'a.md'])
})

test.each([
  ['  ', false],
  ['text', true],
  [[], false],
  [{ code: 1 }, true],
  [0, false],
  [2, true],
  [undefined, false],
])('an output of %j can be expanded: %s', (rawOutput, canExpand) => {
  // There are no children and no contents here, so the output alone decides.
  expect(describe({ kind: 'execute', rawOutput }).hasExpandableContent).toBe(canExpand)
})
