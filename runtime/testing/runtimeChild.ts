import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdtempSync, realpathSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { pathToFileURL } from 'node:url'
import { build } from 'rolldown'
import { afterAll } from 'vitest'
import { connectRuntime } from './runtimeClient'

const LAYOUT = path.resolve('scripts/lib/runtime.mjs')

const bundle = (input: string, file: string) =>
  build({
    input,
    platform: 'node',
    logLevel: 'warn',
    output: { file, format: 'esm', codeSplitting: false },
  })

interface StartOptions {
  env?: NodeJS.ProcessEnv
  patch?: string
}

/** The runtime as the program starts it, built once for a test file. */
export async function buildRuntime() {
  const root = newFolder('runtime')
  const { layOutRuntime } = await import(pathToFileURL(LAYOUT).href)
  await layOutRuntime(root, { bundle })
  const file = path.join(root, 'node_modules/@zuv-host/zuv/lib/bin.js')
  const children = new Set<ChildProcess>()
  afterAll(() => children.forEach((child) => child.kill('SIGKILL')))

  const built = {
    bundle,
    /** Answers the address that it prints. */
    async start(home: string, { env = {}, patch }: StartOptions = {}) {
      const args = [file, '--profile', 'web', ...(patch ? ['--patch', patch] : []), '--no-open']
      const child = spawn(path.join(root, 'node/bin/node'), args, {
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
    /** A runtime on a home of its own, with a session in a folder of its own. */
    async open(options?: StartOptions) {
      const home = newFolder('home')
      const { child, address } = await built.start(home, options)
      const client = await connectRuntime(address)
      const cwd = newFolder('task')
      return { home, child, address, client, cwd, session: await client.create(cwd) }
    },
  }
  return built
}

/** Its real path, as agents and users name it. */
export const newFolder = (name: string) =>
  realpathSync(mkdtempSync(path.join(os.tmpdir(), `${name}-`)))
