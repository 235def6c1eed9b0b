/*
 * Plays plan updates into a conversation and looks at where the plan block stands afterwards.
 */
import { expect, test } from 'vitest'
import { blocksInShort, converse, frame, says } from './testing/conversation'

const plan = (...entries: object[]) => frame('plan', { entries })

test('a plan keeps its place while it changes, and an empty one goes', () => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(plan({ content: 'Sketch' }), says('a'), plan({ content: 'Draw', status: 'completed' }))
  expect(turn.blocks[0]).toMatchObject({
    entries: [{ content: 'Draw', priority: 'medium', status: 'completed' }],
  })
  // The block itself is removed, so the next plan lands behind the text and not at the front
  // again.
  hear(plan())
  expect(blocksInShort(turn)).toEqual(['text a'])
  hear(plan({ content: 'Print' }))
  expect(blocksInShort(turn)).toEqual(['text a', 'plan'])
})
