import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const OFF = { devTools: false, crvDebug: '', chatReplayDiag: false }

it.each([
  [
    '{"crvDebug":true,"devTools":"true","chatReplayDiag":true}',
    { crvDebug: 'all', chatReplayDiag: true },
  ],
  ['{"crvDebug":"image,canvas","devTools":true}', { crvDebug: 'image,canvas', devTools: true }],
  ['{"crvDebug":1}', {}],
  ['[true]', {}],
  ['null', {}],
  ['{', {}],
])('reads %s', async (content, on) => {
  await startInFreshHome({ 'data/debug-flags.json': content })
  const { readDebugFlags } = await import('./debugFlags')
  expect(readDebugFlags()).toEqual({ ...OFF, ...on })
})

it('takes an edit at the next start', async () => {
  const { home, write } = await startInFreshHome()
  const { readDebugFlags } = await import('./debugFlags')
  readDebugFlags()
  write('data/debug-flags.json', '{"devTools":true}')
  expect(readDebugFlags().devTools).toBe(false)
  await startInFreshHome({}, home)
  expect((await import('./debugFlags')).readDebugFlags().devTools).toBe(true)
})
