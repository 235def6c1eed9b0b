import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { archiveName, createFileSink } from './fileSink'

it('moves a full file aside, replacing the archive of the same day', () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'log-'))
  const file = path.join(folder, 'corvale.log')
  const write = createFileSink(file, 10)
  for (const line of ['first line', 'second line', 'third line']) write(line)
  expect(readFileSync(file, 'utf8')).toBe('third line\n')
  expect(readFileSync(archiveName(file), 'utf8')).toBe('second line\n')
  expect(readdirSync(folder)).toHaveLength(2)
  // A restart goes on with the size that it finds.
  createFileSink(file, 10)('fourth line')
  expect(readFileSync(file, 'utf8')).toBe('fourth line\n')
})

it('names an archive after the day in UTC', () => {
  const lateEvening = new Date('2026-12-21T23:30:00-05:00')
  expect(archiveName('/logs/corvale.log', lateEvening)).toBe('/logs/corvale-2026-12-22.old.log')
})
