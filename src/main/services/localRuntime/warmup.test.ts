import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

test('a runtime that can not be read for a while, as by a virus scanner, is no wait without end', async () => {
  const manifest = { version: '0.2.1-rc.3', entry: 'bin.js', entryHash: 'other' }
  const { at } = await startInFreshHome({
    'app/zuv-runtime/runtime-manifest.json': JSON.stringify(manifest),
  })
  const entry = at('app/zuv-runtime/bin.js')
  mkdirSync(entry)
  const { getZuvRuntimeCapability, retryLocalRuntime } = await import('./warmup')
  expect(await retryLocalRuntime()).toMatchObject({
    ok: false,
    error: expect.stringContaining('EISDIR'),
  })
  expect(await getZuvRuntimeCapability()).not.toHaveProperty('preparing')
  rmSync(entry, { recursive: true })
  writeFileSync(entry, '')
  const { reason } = await getZuvRuntimeCapability()
  expect(reason).toContain('hash')
})
