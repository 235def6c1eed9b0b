import { expect, test } from 'vitest'
import type { ChatTurn, TurnArtifact } from '../../conversation/chatTurn'
import { buildArtifactState } from './artifactState'

const turn = (...artifacts: Partial<TurnArtifact>[]) => ({ artifacts }) as ChatTurn
const paths = (items: { path: string }[]) => items.map(({ path }) => path)

test('a file is made once and changed later; one that was only read is no change', () => {
  const { artifacts, changes } = buildArtifactState(
    [
      turn({ path: 'a.md', operation: 'create' }, { path: 'b.md', operation: 'create' }),
      turn(
        { path: 'a.md', operation: 'modify', edits: [{ oldText: 'x', newText: 'y\nz' }] },
        { path: 'read.md', operation: 'view' },
        { path: 'node_modules/c.js', operation: 'create' },
      ),
    ],
    null,
  )
  expect(paths(artifacts)).toEqual(['b.md'])
  expect(changes).toMatchObject([
    { path: 'a.md', name: 'a.md', lastOp: 'edit', addedLines: 2, removedLines: 1 },
    { path: 'b.md', lastOp: 'create' },
  ])
})

test('the changes of all turns count, but not how the file was made', () => {
  const edit = (oldText: string, newText: string) => ({ oldText, newText })
  const turns = [
    turn({ path: 'a.md', operation: 'create', edits: [edit('', 'one')] }),
    turn({ path: '/workspace/a.md', operation: 'modify', edits: [edit('one', 'two')] }),
    turn({ path: 'a.md', operation: 'modify', edits: [edit('two', 'three')] }),
  ]
  const { changes } = buildArtifactState(turns, null)
  expect(changes.map(({ edits }) => edits)).toEqual([[edit('one', 'two'), edit('two', 'three')]])
})

test('only a file that the listing would have named is missing', () => {
  const deep = 'a/b/c/d/e/f/g.md'
  const turns = [turn({ path: 'gone.md' }, { path: deep }, { path: 'there.md' })]
  const { changes, existsChecked } = buildArtifactState(turns, new Set(['there.md']))
  expect(existsChecked).toBe(true)
  expect(paths(changes.filter(({ missing }) => missing))).toEqual(['gone.md'])
})
