/*
 * Checks the line that listSkills makes from a manifest on disk. The skill is always listed as
 * `a`, after its folder, so manifests without a name work as well.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { listSkills } from './skill'

function listed(manifest: string): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'skills-'))
  mkdirSync(path.join(folder, 'a'))
  writeFileSync(path.join(folder, 'a/SKILL.md'), manifest)
  return listSkills([folder]).trim()
}

test.each([
  [
    '---\nname: a\ndescription: Use when: the user says "poster"\n---',
    'Use when: the user says "poster"',
  ],
  ['\uFEFF---\r\nname: a\r\ndescription: Posters\r\n---\r\n', 'Posters'],
  ['---\ndescription: >\n  Posters\n  and covers\n---', 'Posters and covers'],
  ['---\ndescription: |\n  Posters\n  and covers\n---', 'Posters and covers'],
  [`---\ndescription: ${'x'.repeat(2000)}\n---`, 'x'.repeat(1000)],
  ['# Posters', ''],
])('an agent learns what a skill is for from %j', (manifest, description) => {
  // Without front matter the description is empty, and trimming takes the blank after `- a:` from
  // both sides.
  expect(listed(manifest)).toBe(`- a: ${description}`.trim())
})

/** Many minutes of work for whoever reads them all. */
test('what else a skill says of itself holds up no prompt', () => {
  // Stays quick because only the description's own entry reaches the YAML parser; the 300,000
  // lines before it are merely searched.
  const entries = Array.from({ length: 300_000 }, (_, index) => `entry${index}: x`)
  expect(listed(['---', ...entries, 'description: Posters', '---'].join('\n'))).toBe('- a: Posters')
})
