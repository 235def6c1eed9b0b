import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { vi } from 'vitest'
import type { Shell } from '../../../shell'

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
  const shell = {
    isPackaged: false,
    version: '9.9.9',
    paths: {
      userData: path.join(home, 'data'),
      logs: path.join(home, 'data/logs'),
      temp: path.join(home, 'temp'),
      home,
      resources: path.join(home, 'app/resources'),
      app: path.join(home, 'app'),
    },
  } as Shell
  const { installShell } = await import('../../../shell')
  installShell(shell)
  return { home, shell, write, at: (name: string) => path.join(home, name) }
}

const newHome = () => mkdtempSync(path.join(os.tmpdir(), 'home-'))
