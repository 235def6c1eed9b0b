/*
 * Kills a program again and again while it replaces one skill by another, and checks that the
 * store holds one complete version each time. The child installs two versions in turns, and this
 * process then runs the recovery on the same home folder, as a restart would.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { recoverSkillFolders } from '../../src/main/services/skills/store/skillFolders'
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'
import { buildHost } from '../support/buildHost'

const KILLS = 12
const LATEST_KILL_MS = 60
/**
 * Many files make an installation long enough for a kill to land in the middle of it.
 */
const FILES = 40

test('a program killed at any moment of an install leaves the old skill or the new one', async () => {
  const home = mkdtempSync(path.join(tmpdir(), 'kills-'))
  const program = path.join(home, 'host.mjs')
  await buildHost(path.join(import.meta.dirname, 'installEndlessly.ts'), program)
  const sources = ['old', 'new'].map((version) => {
    const folder = path.join(home, version)
    mkdirSync(folder)
    for (let index = 0; index < FILES; index++)
      writeFileSync(path.join(folder, `${index}.md`), version)
    writeFileSync(path.join(folder, 'SKILL.md'), version)
    return folder
  })
  const store = path.join(home, '.corvale/skills')
  mkdirSync(store, { recursive: true })
  // The recovery below runs in this process, so it needs a shell with the same root as the
  // child's.
  installShell(createFakeShell({ root: home }).shell)

  for (let count = 0; count < KILLS; count++) {
    const child = spawn(process.execPath, [program, home, ...sources])
    // The child prints once its first installation is complete, so from here on there is a whole
    // skill to fall back on.
    await once(child.stdout, 'data')
    await wait(Math.random() * LATEST_KILL_MS)
    child.kill('SIGKILL')
    // The recovery must not start while the child can still write.
    await once(child, 'exit')
    recoverSkillFolders()
    expect(readdirSync(store)).toEqual(['draw'])
    const files = readdirSync(path.join(store, 'draw')).filter((name) => name.endsWith('.md'))
    const versions = files.map((name) => readFileSync(path.join(store, 'draw', name), 'utf8'))
    // Forty files and SKILL.md make 41. A partial copy gives fewer, and a mixture of old and new
    // gives two versions instead of one.
    expect([files.length, new Set(versions).size]).toEqual([FILES + 1, 1])
  }
})
