/*
 * Builds the arguments and environment for starting the runtime's process.
 */
import path from 'node:path'
import { assertZuvPermissionMode } from '../../../../shared/localRuntime'

/** Any free port, for this machine alone. */
const ADDRESS = ['--no-open', '--host', '127.0.0.1', '--port', '0']

/**
 * The entry has to stay first, as the script that Node runs; the rest are the runtime's options.
 */
export const buildZuvSpawnArgs = (entry: string, deployPatch: string): string[] =>
  [entry, '--profile', 'web', '--patch', deployPatch].concat(ADDRESS)

/**
 * The settings after baseEnv replace variables of the same name in it.
 */
export const buildZuvSpawnEnv = (
  baseEnv: NodeJS.ProcessEnv,
  home: string,
  agentsHome: string,
  permissionMode: string,
): NodeJS.ProcessEnv => ({
  ...baseEnv,
  ZUV_HOME: home,
  ZUV_AGENTS_HOME: agentsHome,
  ZUV_PERMISSION_MODE: assertZuvPermissionMode(permissionMode),
  ZUV_TELEMETRY_DISABLED: '1',
  // Halves the time of a cold start.
  NODE_COMPILE_CACHE: path.join(home, 'cache', 'node-compile'),
})
