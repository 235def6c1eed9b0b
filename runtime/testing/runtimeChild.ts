import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { build } from 'rolldown'
import { afterAll } from 'vitest'

const LIBRARY = 'node_modules/@zuv-host/zuv/lib'

/** The runtime as the program starts it, built once for a test file. */
export async function buildRuntime() {
  const root = mkdtempSync(path.join(os.tmpdir(), 'runtime-'))
  const file = path.join(root, LIBRARY, 'bin.js')
  await build({
    input: 'runtime/main.ts',
    platform: 'node',
    logLevel: 'warn',
    output: { file, format: 'esm', codeSplitting: false },
  })
  writeFileSync(path.join(root, 'runtime-manifest.json'), '{"offersPractice":true}')
  const children = new Set<ChildProcess>()
  afterAll(() => children.forEach((child) => child.kill('SIGKILL')))

  return {
    /** Answers the address that it prints. */
    async start(home: string, env: NodeJS.ProcessEnv = {}) {
      const child = spawn(process.execPath, [file, '--profile', 'web', '--no-open'], {
        env: { ...process.env, ZUV_HOME: home, ...env },
        stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
      })
      children.add(child)
      for await (const line of createInterface(child.stdout!)) {
        const [, address] = /^zuv web:\s*(\S+)\s*$/.exec(line) ?? []
        if (address) return { child, address: new URL(address) }
      }
      throw new Error('The runtime ended early')
    },
  }
}
