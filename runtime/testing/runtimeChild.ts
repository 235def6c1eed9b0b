import type { ChildProcess } from 'node:child_process'
import { mkdtempSync, realpathSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'rolldown'
import { afterAll } from 'vitest'
import { connectRuntime } from './runtimeClient'
import { startRuntimeChild } from './startRuntimeChild'
import type { StartOptions } from './startRuntimeChild'

const LAYOUT = path.resolve('scripts/lib/runtime.mjs')

const bundle = (input: string, file: string) =>
  build({
    input,
    platform: 'node',
    logLevel: 'warn',
    output: { file, format: 'esm', codeSplitting: false },
  })

/** Its real path, as agents and users name it. */
export const newFolder = (name: string) =>
  realpathSync(mkdtempSync(path.join(os.tmpdir(), `${name}-`)))

/** The runtime as the program has it, built once for a test file. */
export async function buildRuntime() {
  const root = newFolder('runtime')
  const { layOutRuntime } = await import(pathToFileURL(LAYOUT).href)
  await layOutRuntime(root, { bundle })
  const children = new Set<ChildProcess>()
  afterAll(() => children.forEach((child) => child.kill('SIGKILL')))

  async function start(home: string, options?: StartOptions) {
    const started = await startRuntimeChild(root, home, options)
    children.add(started.child)
    return started
  }

  return {
    bundle,
    start,
    /** On a home of its own, with a session in a folder of its own. */
    async open(options?: StartOptions) {
      const home = newFolder('home')
      const { child, address } = await start(home, options)
      const client = await connectRuntime(address)
      const cwd = newFolder('task')
      return { home, child, address, client, cwd, session: await client.create(cwd) }
    },
  }
}
