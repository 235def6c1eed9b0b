/*
 * Starts the runtime from command-line options and environment variables, prints its URL, and
 * closes it on a signal or when the parent process disconnects. The exit handlers are attached
 * once startRuntime has resolved, since they need its result.
 */
import { readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { parseArgs } from 'node:util'
import { assertZuvPermissionMode, DEFAULT_ZUV_PERMISSION_MODE } from '../src/shared/localRuntime'
import { allowSilentReplies } from '../src/shared/silentReplies'
import { readDeployment } from './deployment/readDeployment'
import { startRuntime } from './startRuntime'

/**
 * parseArgs is strict by default: an option not listed here, or a positional argument, makes it
 * throw.
 */
const { values } = parseArgs({
  options: {
    profile: { type: 'string' },
    patch: { type: 'string' },
    'no-open': { type: 'boolean' },
    host: { type: 'string', default: '127.0.0.1' },
    port: { type: 'string', default: '0' },
  },
})

/** The build says in the bundle's manifest whether the practice agent belongs to it. */
function offersPractice(): boolean {
  // Resolved from the running module's folder, not the working directory. A missing or malformed
  // manifest throws and stops the start.
  const manifest = path.resolve(import.meta.dirname, '../../../../runtime-manifest.json')
  return JSON.parse(readFileSync(manifest, 'utf8')).offersPractice === true
}

allowSilentReplies()
const runtime = await startRuntime({
  home: process.env.ZUV_HOME ?? path.join(os.homedir(), '.corvale'),
  host: values.host,
  port: Number(values.port),
  env: process.env,
  offersPractice: offersPractice(),
  mode: assertZuvPermissionMode(process.env.ZUV_PERMISSION_MODE ?? DEFAULT_ZUV_PERMISSION_MODE),
  deployment: readDeployment(values.patch),
})

/**
 * Listening for these signals replaces Node's default exit, so the process has to be ended here.
 */
const end = () => {
  runtime.close()
  process.exit()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, end)
// Without the program that started it, it has nobody to work for.
process.on('disconnect', end)

console.log(`zuv web: ${runtime.url}`)
