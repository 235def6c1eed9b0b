/*
 * Runs compareFiles on small workspaces written as strings and reads its answer as strings. Each
 * test gives a turn its blocks and records, lists the files before and after it, and expects one
 * "operation path" text per file, in order. A record's source is appended to that text, so a guess
 * that kept its 'text-fallback' mark would fail the comparison.
 */
import { expect, test } from 'vitest'
import type { TurnBlock } from '../chatTurn'
import { aText, aToolCall, anArtifact, aTurn } from '../workspace/testing/turns'
import { compareFiles } from './compareFiles'
import { createWorkspaceListing } from './workspaceListing'

/** Files as "path" or "path at time". */
const listing = (...files: string[]) =>
  createWorkspaceListing(
    files.map((file) => {
      // A file without a time gets 1, and every size is 1, so a file written the same way in both
      // listings counts as unchanged.
      const [path = '', mtime = '1'] = file.split(' at ')
      return { path, size: 1, mtime: Number(mtime) }
    }),
    true,
  )
const command = (input = '', more = {}) =>
  aToolCall({ kind: 'execute', title: 'bash', rawInput: { command: input }, ...more })
const guessed = (path: string) => anArtifact(path, { operation: 'create', source: 'text-fallback' })

function compare(
  blocks: TurnBlock[],
  before: string[],
  after: string[],
  { isShared = false, artifacts = [anArtifact('')].slice(1) } = {},
) {
  const turn = aTurn({ blocks, artifacts })
  const comparison = { before: listing(...before), after: listing(...after), isShared }
  return compareFiles(turn, comparison).map(
    ({ operation, path, source = '' }) => `${operation} ${path}${source}`,
  )
}

test("what a command wrote without a word is its turn's, whatever the name and however it ended", () => {
  // Times are compared for inequality, not order: 5 to 6 and 5 to 4 both give 'modify'. gone.md
  // yields nothing, since only files of the later listing are walked and no record tells of it.
  const before = ['same.md', 'newer.md at 5', 'older.md at 5', 'gone.md']
  const names = ['海报 1.png', '🎨 "a" \'b\'.png', 'a@b#c.png', 'a%20b.png']
  const after = ['same.md', 'newer.md at 6', 'older.md at 4', ...names]
  const expected = ['modify newer.md', 'modify older.md', ...names.map((name) => `create ${name}`)]
  const failed = command('python make.py', { status: 'failed' })
  expect(compare([failed], before, after)).toEqual(expected)
  expect(compare([aToolCall({ title: 'task' })], before, after)).toEqual(expected)
})

test("what the user saves while no command runs is not the turn's", () => {
  // With no silent work, only a record that isMade takes up its change. notes.md went from time 1
  // to 2, but it is merely guessed and the earlier listing knows it, so it is dropped.
  const own = [anArtifact('report.md', { operation: 'create' }), guessed('notes.md')]
  const after = ['notes.md at 2', 'report.md']
  const writes = [aToolCall({ kind: 'edit', title: 'write' }), aText('As in notes.md')]
  expect(compare(writes, ['notes.md'], after, { artifacts: own })).toEqual(['create report.md'])
  const refused: TurnBlock = {
    id: '',
    type: 'approval',
    createdAt: 0,
    toolName: 'bash',
    reason: '',
    status: 'rejected',
    requestId: '',
    toolCallId: 'call_1',
  }
  // Against an empty earlier listing both files are new, so they would come back as created if the
  // refused command still counted as work.
  expect(compare([command(), refused], [], after)).toEqual([])
})

test("neither the program's own files nor what tools leave behind count", () => {
  const after = [
    'AGENTS.md',
    'attachments/report.docx',
    '~$report.docx',
    'node_modules/a.js',
    'out/a.js',
    'out/report.docx',
  ]
  expect(compare([command()], [], after)).toEqual([])
  // The full path makes out/report.docx the turn's, while the bare name a.js brings in neither of
  // the two files called so.
  const answer = aText('See out/report.docx and a.js')
  expect(compare([command(), answer], [], after)).toEqual(['create out/report.docx'])
})

test('what a turn told is put right by what became of it', () => {
  // made.md exists afterwards, so its 'delete' becomes 'create'; old.md was there before with
  // another time, so its 'create' becomes 'modify'. report.docx is found in a/ among the files
  // just written, and brief.md, guessed and unchanged, goes.
  const artifacts = [
    anArtifact('made.md', { operation: 'delete', edits: [{ newText: 'x' }] }),
    anArtifact('old.md', { operation: 'create' }),
    guessed('report.docx'),
    guessed('brief.md'),
  ]
  const [before, after] = [
    ['old.md', 'brief.md'],
    ['old.md at 2', 'brief.md', 'made.md', 'a/report.docx'],
  ]
  expect(compare([command()], before, after, { artifacts })).toEqual([
    'create made.md',
    'modify old.md',
    'create a/report.docx',
  ])
})

test('a draft that went is neither the page beside it nor one that was there before', () => {
  const [draft, page] = ['index.html', 'site/index.html'].map((path) =>
    // Of a command that removes one of them the folder is unknown.
    anArtifact(path, { operation: 'delete' }),
  )
  const artifacts = [draft!, page!]
  const [before, after] = [['old/index.html'], ['old/index.html', 'site/index.html']]
  const removal = command('rm index.html')
  // The draft can't be matched to site/index.html, because that path has a record of its own and
  // is therefore taken.
  expect(compare([removal], before, after, { artifacts })).toEqual(['create site/index.html'])
  // Nothing changed between these listings, so the finder has no written file to offer and
  // old/index.html is not mistaken for the draft.
  expect(compare([removal], before, before, { artifacts: [draft!] })).toEqual([])
})

test.each([
  ['by its name', aText('See [the chart](/workspace/art/my%20chart.png).'), ['art/my chart.png']],
  ['by its folder', aText('Twelve of them are in `art/`.'), ['art/my chart.png', 'art/b.png']],
  ['to a command', command('mv x.png b.png'), ['art/b.png']],
  ['only as part of a word', aText('A smart webb.png of /workspace'), []],
])("in a shared workspace a file is the turn's that names it %s", (_, block, found) => {
  const after = ['art/my chart.png', 'art/b.png', 'c.png']
  // The plain command makes the work silent in each case, which leaves the naming to decide. c.png
  // is named nowhere and must stay out.
  expect(compare([command(), block], [], after, { isShared: true })).toEqual(
    found.map((path) => `create ${path}`),
  )
})

test('beside more files than a listing names, those of a turn are known by their time', () => {
  const icons = Array.from({ length: 2_000 }, (_, index) => `icons/${index}.svg`)
  const after = ['art/new.png at 9', 'art/old.png at 3']
  const turn = aTurn({ blocks: [command()] })
  const comparison = { before: listing(...icons), after: listing(...after), isShared: false }
  // With since at 5, the file written at 9 is new and the one at 3 is not. Without it the bound is
  // Infinity, so time proves nothing and the cut listing must not either.
  const found = (since?: number) =>
    compareFiles(turn, { ...comparison, since }).map(({ path }) => path)
  expect([found(5), found()]).toEqual([['art/new.png'], []])
})
