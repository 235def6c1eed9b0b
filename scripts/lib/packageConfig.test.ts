/*
 * Checks that both spellings of the option return the file's text unchanged, and that bad
 * arguments throw.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { readPackageConfig } from './packageConfig.mjs'

const file = path.join(mkdtempSync(path.join(os.tmpdir(), 'package-')), 'own.json')
writeFileSync(file, '{"env":"own"}')

test.each([[['--config', file]], [[`--config=${file}`]]])('%j names the configuration', (args) => {
  expect(readPackageConfig(args)).toBe('{"env":"own"}')
})

// In turn: a file that doesn't exist, one that isn't JSON (this test itself), an option without
// its value, and a misspelt option.
test.each([
  [[`--config=${file}.jsno`], 'own.json.jsno'],
  [[`--config=${import.meta.filename}`], 'No configuration'],
  [['--config'], 'argument'],
  [['--cofnig', file], '--cofnig'],
])('%j is refused before anything is packed', (args, text) => {
  expect(() => readPackageConfig(args)).toThrow(text)
})
