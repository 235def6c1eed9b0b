import { reactive } from 'vue'
import { expect, test } from 'vitest'
import { aText, aToolCall, anArtifact, aTurn } from '../testing/turns'
import { collectCacheableArtifacts } from './cacheableArtifacts'
import { serializeTurns, toCacheableTurn } from './cacheableTurn'
import { decideCacheFirstRestore, decideRestoreFallback } from './restoreDecision'

test('a running turn is kept as a finished one, and runs on', () => {
  const entries = [
    { content: 'a', priority: 'medium', status: 'in_progress' as const },
    { content: 'b', priority: 'medium', status: 'pending' as const },
  ]
  const turn = reactive(
    aTurn({
      status: 'streaming',
      blocks: [
        aText('hi'),
        aToolCall({ status: 'in_progress' }),
        aToolCall({ status: 'failed' }),
        { id: 'p', type: 'plan', createdAt: 0, entries },
      ],
    }),
  )
  expect(toCacheableTurn(turn)).toMatchObject({
    status: 'completed',
    stopReason: 'end_turn',
    blocks: [
      { isStreaming: false, isOpen: false },
      { status: 'completed' },
      { status: 'failed' },
      { entries: [{ status: 'completed' }, { status: 'pending' }] },
    ],
  })
  expect(toCacheableTurn({ ...turn, stopReason: 'max_tokens' }).stopReason).toBe('max_tokens')
  expect(turn).toMatchObject({ status: 'streaming', blocks: [{ isStreaming: true }, {}, {}, {}] })
})

test('what can not be copied leaves nothing to write', () => {
  const endless = aToolCall()
  endless.rawOutput = endless
  expect(serializeTurns([aTurn(), aTurn({ blocks: [endless] })])).toEqual([])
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
    { path: 'art/b%20c.png', relPath: 'art/b c.png' },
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
