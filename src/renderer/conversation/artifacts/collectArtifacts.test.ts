/*
 * Runs collectArtifacts on small made-up turns and pins which files remain, under which path and
 * operation. Helpers such as write, shell and read shape the calls; files puts them before the
 * answer's text and flattens the records to strings like "modify a.md", so their order is compared
 * too. Where edits or spellings matter, collect hands out the whole records.
 */
import { expect, test } from 'vitest'
import type { ChatTurn, ToolCallBlockRecord } from '../chatTurn'
import { aText, aToolCall, anArtifact, aTurn } from '../workspace/testing/turns'
import { collectArtifacts } from './collectArtifacts'

/**
 * collectArtifacts leaves its result in the turn itself, so the list is read from there
 * afterwards.
 */
const collect = (fields: Partial<ChatTurn>) => {
  const turn = aTurn(fields)
  collectArtifacts(turn)
  return turn.artifacts
}

/** Path and operation of each file that a turn of these calls and this answer leaves. */
const files = (calls: Partial<ToolCallBlockRecord>[], answer = '', rest: Partial<ChatTurn> = {}) =>
  collect({ blocks: [...calls.map(aToolCall), aText(answer)], ...rest }).map(
    ({ path, operation }) => `${operation} ${path}`,
  )

/**
 * Without an old text the diff has no oldText at all, and the file is expected as "create"; with
 * one it is "modify".
 */
const write = (path: string, oldText?: string): Partial<ToolCallBlockRecord> => ({
  kind: 'edit',
  contents: [{ type: 'diff', path, newText: 'x\ny\n', ...(oldText && { oldText }) }],
})
/**
 * A removal or a drawing is known only by the words of this command.
 */
const shell = (command: string, rest: Partial<ToolCallBlockRecord> = {}) => ({
  kind: 'execute',
  title: 'Bash',
  rawInput: { command },
  ...rest,
})
const read = (path: string) => ({ kind: 'read', locations: [{ path }] })

test('each source of a tool call names its files', () => {
  const call = {
    title: 'Draw',
    contents: [{ type: 'diff' as const, path: 'a.md', newText: '', oldText: 'x' }],
    locations: [{ path: 'b.md' }],
    rawInput: { path: 'c.md', files: ['d.png', { localPath: 'e.png' }, 'https://x.test/f.png'] },
    rawOutput: { result: { path: 'g.md', isNewFile: true, images: [{ uri: '/workspace/h.png' }] } },
  }
  // The order is part of the expectation: diff, location, the output's path, then the input's
  // paths, then the output's images. The web address among the input files leaves no record.
  expect(files([call])).toEqual([
    'modify a.md',
    'create b.md',
    'create g.md',
    'create c.md',
    'create d.png',
    'create e.png',
    'create /workspace/h.png',
  ])
})

test('a listing makes nothing of what it looked through', () => {
  // The title equals the location, as for a call that lists a folder. The workspace root
  // disappears, while a folder below it stays as "view".
  const list = (path: string) => ({ kind: 'search', title: path, locations: [{ path }] })
  expect(files([list('/workspace'), list('/workspace/art')])).toEqual(['view /workspace/art'])
})

test('a failed call says nothing, and without a call that writes neither does the answer', () => {
  expect(files([{ ...write('a.md'), status: 'failed' }], 'See `report.pdf`')).toEqual([])
  expect(files([read('notes.md')], 'See `report.pdf`')).toEqual(['view notes.md'])
  // "make" names no file, but as a call that may write it lets the answer count: notes.md turns
  // from "view" to "create", and report.pdf is added.
  const found = files([read('notes.md'), shell('make')], 'See `notes.md` and `report.pdf`')
  expect(found).toEqual(['create notes.md', 'create report.pdf'])
})

test('a folder that was only listed is no result', () => {
  const path = '/workspace/drafts'
  // The same path comes once more as input, which must not turn "view" into "create".
  const call = { kind: 'search', title: path, locations: [{ path }], rawInput: { path } }
  expect(files([call])).toEqual([`view ${path}`])
})

test('a file that was read and then changed is a changed one', () => {
  // The change outdoes the read before it, and the read after it doesn't take that back.
  expect(files([read('a.md'), write('a.md', 'x'), read('a.md')])).toEqual(['modify a.md'])
})

test('several spellings of a file are one', () => {
  // An absolute path, a relative one and a bare name meet in one record, which keeps the path and
  // edits of the call that changed the file.
  const artifacts = collect({
    blocks: [
      aToolCall({ ...read('/workspace/art/a.md') }),
      aToolCall(write('art/a.md', 'x')),
      aText('See a.md'),
    ],
  })
  expect(artifacts).toMatchObject([
    { path: 'art/a.md', operation: 'modify', edits: [{ oldText: 'x', newText: 'x\ny\n' }] },
  ])
})

test('an edit that reports no changes is read from what the tool was given', () => {
  // The input comes as JSON text here, not as an object, and the diff has to be built from its old
  // and new strings.
  const rawInput = JSON.stringify({ file_path: 'a.md', old_string: 'a', new_string: 'b' })
  const blocks = [aToolCall({ kind: 'edit', rawInput, locations: [{ path: 'a.md' }] })]
  expect(collect({ blocks })[0]?.edits).toEqual([{ oldText: 'a', newText: 'b' }])
})

test('a file that was written anew shows what was written', () => {
  const rawInput = { path: 'a.md', content: 'one\ntwo\n' }
  // With only the content given, the edit starts from an empty old text, so every line shows as
  // new.
  const call = aToolCall({ kind: 'edit', title: 'Edit', rawInput })
  expect(collect({ blocks: [call] })[0]?.edits).toEqual([{ oldText: '', newText: 'one\ntwo\n' }])
})

test('a file that was only read is no changed one, though the tool says which it was', () => {
  // A path in the output usually means a result, as g.md does above; for a call of kind "read" it
  // stays "view", with or without a location.
  expect(files([{ ...read('a.md'), rawOutput: { path: 'a.md' } }])).toEqual(['view a.md'])
  expect(files([{ kind: 'read', rawOutput: { path: 'b.md' } }])).toEqual(['view b.md'])
})

test('uploads, noise and files outside the workspace are no results', () => {
  const paths = ['photo.png', '/tmp/x.png', '../x.png', 'node_modules/a.js', 'a.tmp']
  const uploaded = { title: 'copy', rawInput: { path: 'attachments/photo.png' } }
  // photo.png in the root is kept, but the copy under attachments is not. A file in that folder
  // counts once a diff with an old text shows that it was changed, as for draft.md.
  const calls = [...paths.map((path) => write(path)), uploaded, write('attachments/draft.md', 'x')]
  expect(files(calls)).toEqual(['create photo.png', 'modify attachments/draft.md'])
})

test('an announced file belongs to the turn that names it', () => {
  const artifacts = ['poster.png', 'other.png'].map((path) =>
    anArtifact(path, { source: 'broadcast', operation: 'create' }),
  )
  // The command spells the name in other letter case and still claims poster.png; other.png, which
  // no call names, is dropped from the list.
  expect(files([shell('draw Poster.PNG')], '', { artifacts })).toEqual(['create poster.png'])
})

// Removal is read from the command, so each row turns on what it really reaches: a failed rm
// removes nothing, /tmp/a.md and x/a.md are not a.md, and after "cd x" the name a.md means x/a.md.
// A later write outdoes an earlier removal.
test.each([
  ['removed', [write('a.md'), shell('rm -rf a.md')], 'delete a.md'],
  [
    'not removed, since that failed',
    [write('a.md'), shell('rm a.md', { status: 'failed' })],
    'create a.md',
  ],
  [
    'of the name of one removed elsewhere',
    [write('a.md', 'x'), shell('rm /tmp/a.md x/a.md')],
    'modify a.md',
  ],
  ['removed and written again', [shell('rm a.md'), write('a.md')], 'create a.md'],
  [
    'in a folder that is emptied by name',
    [write('x/a.md'), shell('cd x && rm a.md')],
    'delete x/a.md',
  ],
])('a file that is %s', (_name, calls, expected) => {
  // One entry is expected in each row, so a file both written and removed must not appear twice.
  expect(files(calls)).toEqual([expected])
})
