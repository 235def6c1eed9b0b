import { expect, test } from 'vitest'
import { aText, aToolCall, anArtifact, aTurn } from '../testing/turns'
import { collectCacheableArtifacts } from './cacheableArtifacts'
import { readSettled } from './cacheableTurn'
import { decideCacheFirstRestore, decideRestoreFallback } from './restoreDecision'

test('a running turn is kept as a finished one', () => {
  const entries = [
    { content: 'a', priority: 'medium', status: 'in_progress' as const },
    { content: 'b', priority: 'medium', status: 'pending' as const },
  ]
  const turn = aTurn({
    status: 'streaming',
    blocks: [
      aText('hi'),
      aToolCall({ status: 'in_progress' }),
      aToolCall({ status: 'failed' }),
      { id: 'p', type: 'plan', createdAt: 0, entries },
    ],
  })
  const settled = (fields: object = {}) => readSettled(JSON.stringify({ ...turn, ...fields }))
  expect(settled()).toMatchObject({
    status: 'completed',
    stopReason: 'end_turn',
    blocks: [
      { isStreaming: false, isOpen: false },
      { status: 'completed' },
      { status: 'failed' },
      { entries: [{ status: 'completed' }, { status: 'pending' }] },
    ],
  })
  expect(settled({ stopReason: 'max_tokens' }).stopReason).toBe('max_tokens')
})

test('each file that a turn left behind is copied once', () => {
  const turns = [
    aTurn({
      artifacts: [
        anArtifact('/workspace/art/a.png'),
        anArtifact('seen.md', { operation: 'view' }),
        anArtifact('gone.md', { operation: 'delete' }),
        anArtifact('guessed.md', { source: 'text-fallback' }),
      ],
    }),
    aTurn({ artifacts: [anArtifact('art/a.png'), anArtifact('art/b%20c.png')] }),
  ]
  expect(collectCacheableArtifacts(turns)).toEqual([
    { path: '/workspace/art/a.png', relPath: 'art/a.png' },
    { path: 'art/b%20c.png', relPath: 'art/b%20c.png' },
  ])
})

const turns = [aTurn()]
test.each([
  [{ turns }, 'hydrate', 'hydrate'],
  [{ turns: [] }, 'error', 'waiting'],
  [null, 'error', 'waiting'],
])(
  'of the cached %j an offline task shows "%s", a connecting one "%s"',
  (cached, offline, mode) => {
    expect(decideRestoreFallback(cached).mode).toBe(offline)
    expect(decideCacheFirstRestore(cached, false).mode).toBe(mode)
    expect(decideCacheFirstRestore(cached, true).mode).toBe('reuse')
  },
)
