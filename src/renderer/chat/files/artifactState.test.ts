/*
 * Checks how buildArtifactState folds the file records of successive turns into one item per file.
 * Each test builds bare turns that carry artifacts alone, in the order in which they happened, and
 * compares the resulting lists; that order decides whether a file counts as made, changed or gone.
 */
import { expect, test } from 'vitest'
import type { ChatTurn, TurnArtifact } from '../../conversation/chatTurn'
import { buildArtifactState } from './artifactState'

const turn = (...artifacts: Partial<TurnArtifact>[]) => ({ artifacts }) as ChatTurn
const paths = (items: { path: string }[]) => items.map(({ path }) => path)

test('a file is made once and changed later; one that was only read is no change', () => {
  const { artifacts, changes } = buildArtifactState([
    turn({ path: 'a.md', operation: 'create' }, { path: 'b.md', operation: 'create' }),
    turn(
      { path: 'a.md', operation: 'modify', edits: [{ oldText: 'x', newText: 'y\nz' }] },
      { path: 'read.md', operation: 'view' },
      { path: 'guessed.md', operation: 'create', source: 'text-fallback' },
    ),
  ])
  // The later modify turns a.md from a made file into a changed one, so it leaves this list but
  // stays among the changes.
  expect(paths(artifacts)).toEqual(['b.md'])
  expect(changes).toMatchObject([
    { path: 'a.md', name: 'a.md', lastOp: 'edit', addedLines: 2, removedLines: 1 },
    { path: 'b.md', lastOp: 'create' },
  ])
})

const edit = (oldText: string, newText: string) => ({ oldText, newText })

test('the changes of all turns count, from the text that the file was made with', () => {
  // Both spellings of the path must land in one group. Replaying the first turn gives 'zero', then
  // 'one', which becomes firstText; its own edits are left out of the change.
  const turns = [
    turn({ path: 'a.md', operation: 'create', edits: [{ newText: 'zero' }, edit('zero', 'one')] }),
    turn({ path: '/workspace/a.md', operation: 'modify', edits: [edit('one', 'two')] }),
    turn({ path: 'a.md', operation: 'modify', edits: [edit('two', 'three')] }),
  ]
  expect(buildArtifactState(turns).changes).toMatchObject([
    { edits: [edit('one', 'two'), edit('two', 'three')], firstText: 'one' },
  ])
})

test('a file that was removed and made again is a new one', () => {
  const turns = ['create', 'delete', 'view', 'create'].map((operation) =>
    turn({ path: 'a.md', operation } as TurnArtifact),
  )
  // With three turns only a view follows the delete, so the file stays gone; the fourth brings a
  // create, and history starts after the removal.
  const lastOps = (count: number) =>
    buildArtifactState(turns.slice(0, count)).changes.map(({ lastOp }) => lastOp)
  expect([lastOps(3), lastOps(4)]).toEqual([[], ['create']])
})
