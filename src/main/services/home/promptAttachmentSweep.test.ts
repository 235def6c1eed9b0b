/*
 * Sweeps a fresh home at a fixed time and checks which files are left: one exactly at the age
 * limit, one a second past it, and one just as old inside a folder.
 */
import { existsSync, utimesSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

it('deletes attachments of more than a day, and no folder', async () => {
  const folder = 'data/prompt-attachments'
  const { at } = await startInFreshHome({
    [`${folder}/day.png`]: '',
    [`${folder}/older.png`]: '',
    [`${folder}/session/older.png`]: '',
  })
  const now = Date.UTC(2026, 11, 22)
  // `utimesSync` takes seconds, not milliseconds.
  const dayAgo = now / 1000 - 24 * 60 * 60
  utimesSync(at(`${folder}/day.png`), dayAgo, dayAgo)
  for (const name of ['older.png', 'session/older.png', 'session'])
    utimesSync(at(`${folder}/${name}`), dayAgo - 1, dayAgo - 1)
  // Imported only now, because the fresh home must be set up first.
  const { sweepPromptAttachments } = await import('./promptAttachmentSweep')
  sweepPromptAttachments(now)
  const left = ['day.png', 'older.png', 'session/older.png'].filter((name) =>
    existsSync(at(`${folder}/${name}`)),
  )
  expect(left).toEqual(['day.png', 'session/older.png'])
})
