import { spawn } from 'node:child_process'
import path from 'node:path'
import { createInterface } from 'node:readline'

export interface StartOptions {
  env?: NodeJS.ProcessEnv
  patch?: string
}

/** Starts a runtime that is laid out in a folder, as the program does; answers the address that it prints. */
export async function startRuntimeChild(
  root: string,
  home: string,
  { env = {}, patch }: StartOptions = {},
) {
  const entry = path.join(root, 'node_modules/@zuv-host/zuv/lib/bin.js')
  const args = [entry, '--profile', 'web', ...(patch ? ['--patch', patch] : []), '--no-open']
  const child = spawn(path.join(root, 'node/bin/node'), args, {
    env: { ...process.env, ZUV_HOME: home, ...env },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  for await (const line of createInterface(child.stdout!)) {
    const [, address] = /^zuv web:\s*(\S+)\s*$/.exec(line) ?? []
    if (address) return { child, address: new URL(address) }
  }
  throw new Error('The runtime ended early')
}
