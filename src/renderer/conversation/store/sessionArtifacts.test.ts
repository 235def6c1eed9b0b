/*
 * Checks how the list of files of a turn follows broadcasts, tool calls and merged finds. Each
 * test drives a whole store through converse, so frames take the same path as in use, and filesOf
 * reads the outcome back as operation and path.
 */
import { expect, test } from 'vitest'
import type { ChatTurn } from '../chatTurn'
import { converse, frame } from './testing/conversation'

const tells = (event: string, uri: string) =>
  frame('_spindrel-ext/artifact', { artifact: { uri, name: uri.split('/').pop() }, event })

const filesOf = (turn: ChatTurn) =>
  turn.artifacts.map(({ path, operation }) => `${operation} ${path}`)
/** The agent writes a file, so that its turn has reason to list it. */
const writes = (path: string) =>
  frame('tool_call', { toolCallId: path, title: 'Write', kind: 'edit', locations: [{ path }] })

test('a turn lists the files that the agent announces, and no others', () => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  // The second telling also arrives as 'create', because the known entry is not a mere 'view', so
  // one entry with its first operation remains. The other three paths must not be listed at all.
  hear(
    tells('created', 'agent:///workspace/docs/report.docx'),
    tells('updated', 'agent:///workspace/docs/report.docx'),
    tells('created', '/workspace/attachments/brief.pdf'),
    tells('created', '/workspace/../etc/passwd'),
    tells('created', '/workspace/node_modules/a.js'),
  )
  expect(turn.artifacts).toEqual([
    {
      name: 'report.docx',
      path: 'docs/report.docx',
      language: 'docx',
      operation: 'create',
      source: 'broadcast',
    },
  ])
})

test('a deleted file leaves every turn, and is listed again once it is written again', () => {
  const { hear, startTurn, endTurn, turns } = converse()
  const file = '/workspace/a.md'
  // Runs one whole turn and returns the lists of all turns so far, so an index into the result is
  // the number of the turn.
  const work = (...frames: ReturnType<typeof frame>[]) => {
    startTurn('')
    hear(...frames)
    endTurn('end_turn')
    return turns.map(filesOf)
  }
  expect(work(writes(file), tells('created', file))).toEqual([['create a.md']])
  expect(work(writes(file), tells('deleted', file))).toEqual([[], []])
  // The deletion belonged to the turn before and is forgotten when this one starts. No broadcast
  // comes, so the path stays as the tool call wrote it.
  expect(work(writes(file))[2]).toEqual(['create /workspace/a.md'])
  // The later 'created' takes the path off the deleted ones before the turn ends, so the file
  // survives.
  expect(work(writes(file), tells('deleted', file), tells('created', file)).at(-1)).toEqual([
    'create a.md',
  ])
})

test('a deleted file takes no other of its name along', () => {
  const { hear, startTurn, endTurn, mergeSessionArtifacts } = converse()
  const turn = startTurn('')
  mergeSessionArtifacts([{ path: 'a.md' }, { path: 'docs/b.md' }], turn)
  // Paths are compared whole: notes/a.md is not a.md, and b.md is not docs/b.md.
  hear(tells('deleted', '/workspace/notes/a.md'), tells('deleted', '/workspace/b.md'))
  endTurn('end_turn')
  expect(turn.artifacts.map(({ path }) => path)).toEqual(['a.md', 'docs/b.md'])
})

test.each([
  ['create a.md', { path: 'a.md', operation: 'modify' }, 'modify a.md'],
  ['modify a.md', { path: '/workspace/a.md', operation: 'create' }, 'modify a.md'],
  ['view a.md', { path: 'a.md', operation: 'create' }, 'create a.md'],
  ['view a.md', { path: 'a.md', operation: 'view' }, 'view a.md'],
] as const)('%s and %j are one file', (known, found, expected) => {
  const { startTurn, mergeSessionArtifacts } = converse()
  const turn = startTurn('')
  const [operation, path] = known.split(' ') as ['create', string]
  // The first entry meets an empty list and is added as it is; the second has the same path once
  // normalized and is merged into it.
  mergeSessionArtifacts([{ path, operation }, found], turn)
  expect(filesOf(turn)).toEqual([expected])
})
