import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { vi } from 'vitest'

/**
 * For tests: the host's modules as after a start, over a new home folder with these files.
 * Modules under test must be imported after it.
 */
export async function startInFreshHome(files: Record<string, string> = {}, home = newHome()) {
  const write = (name: string, content: string) => {
    const file = path.join(home, name)
    mkdirSync(path.dirname(file), { recursive: true })
    writeFileSync(file, content)
  }
  mkdirSync(path.join(home, 'data/logs'), { recursive: true })
  for (const [name, content] of Object.entries(files)) write(name, content)

  vi.resetModules()
  const { createFakeShell } = await import('./fake')
  const fake = createFakeShell({ root: home })
  const { shell } = fake
  const { installShell } = await import('.')
  installShell(shell)
  return { home, shell, fake, write, at: (name: string) => path.join(home, name) }
}

const newHome = () => mkdtempSync(path.join(os.tmpdir(), 'home-'))
