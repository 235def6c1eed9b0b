/*
 * Checks how followFiles rewrites the records of turns in place, and that it reports whether
 * anything changed.
 */
import { expect, test } from 'vitest'
import { anArtifact, aTurn } from '../workspace/testing/turns'
import { followFiles } from './followFiles'
import { createWorkspaceListing } from './workspaceListing'

test('records follow files that were moved, and go with those that are gone', () => {
  const turns = [
    aTurn({ artifacts: [anArtifact('posters/a.png'), anArtifact('posters/gone.png')] }),
    aTurn({
      artifacts: [
        anArtifact('plan.md', { source: 'text-fallback' }),
        anArtifact('never.md', { source: 'text-fallback' }),
        anArtifact('a/b/c/d/e/f/g.md'),
      ],
    }),
  ]
  // plan.md loses its guessed source once a file stands for it, and never.md goes. The deep path
  // has no match either, but stays because the listing does not deny it.
  const files = createWorkspaceListing([{ path: 'final/a.png' }, { path: 'docs/plan.md' }], true)
  expect(followFiles(turns, files)).toBe(true)
  expect(turns.map(({ artifacts }) => artifacts.map(({ path, source }) => [path, source]))).toEqual(
    [
      [['final/a.png', undefined]],
      [
        ['docs/plan.md', undefined],
        ['a/b/c/d/e/f/g.md', undefined],
      ],
    ],
  )
  // The records now agree with the listing, so a second pass must change nothing.
  expect(followFiles(turns, files)).toBe(false)
})

test('a file of the same name that stood beside one that is gone is not where that went', () => {
  const turns = [aTurn({ artifacts: [anArtifact('index.html')] })]
  const before = createWorkspaceListing([{ path: 'index.html' }, { path: 'old/index.html' }], true)
  const listing = createWorkspaceListing([{ path: 'old/index.html' }], true)
  // Both files stood in the earlier listing, so old/index.html is ruled out as the new place.
  followFiles(turns, listing, { before })
  expect(turns[0]!.artifacts).toEqual([])
})

test('what went with its sandbox stays, and a file that was deleted in the new one goes', () => {
  const seen = { size: 1, mtime: 1 }
  // The known size matters: a record without one would be dropped even when its sandbox is
  // another.
  const turn = aTurn({ sessionId: 'old', artifacts: [anArtifact('a.md', seen)] })
  const follow = (sessionId: string, ...paths: string[]) => {
    const files = paths.map((path) => ({ path, ...seen }))
    followFiles([turn], createWorkspaceListing(files, false), { sessionId })
    return turn.artifacts.map(({ path }) => path)
  }
  expect(follow('new')).toEqual(['a.md'])
  // The calls build on each other. Finding the file here moves the turn to session 'new', so its
  // absence in the next call counts as a deletion.
  expect(follow('new', 'a.md')).toEqual(['a.md'])
  expect(follow('new')).toEqual([])
})
