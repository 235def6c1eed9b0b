import { isDevMode } from '../services/config/devMode'
import { readDebugFlags } from '../services/log/debugFlags'

/** Credentials of the coding-agent family: an agent of ours must not act with them. */
const SPINDREL_ENV_KEYS_TO_CLEAR = [
  'SPINDREL_API_KEY',
  'SPINDREL_AUTH_TOKEN',
  'SPINDREL_API_KEY_DISABLED',
  'SPINDREL_PRODUCT_CONFIG',
  'SPINDREL_PRODUCT_CONFIG_V2',
  'SPINDREL_PRODUCT_CONFIG_V3',
  'SPINDREL_USER_ID',
  'SPINDREL_USER_NICKNAME',
]

/** Where macOS users have their tools; programs started from the dock don't get them. */
const NODE_PATH_CANDIDATES = ['/opt/homebrew/bin', '/usr/local/bin', '/usr/bin']

interface StartupFlags {
  isDev: boolean
  allowDevTools: boolean
  isHarnessMode: boolean
}

export function readStartupFlags(): StartupFlags {
  const { env } = process
  const isDev = isDevMode()
  // Child processes see it as well.
  if (isDev) env.QUENLOFT_DEV = '1'
  return {
    isDev,
    allowDevTools: isDev || env.QF_DEVTOOLS === '1' || readDebugFlags().devTools,
    isHarnessMode: env.QUENLOFT_HARNESS === '1',
  }
}

export function cleanEnvironment(): void {
  for (const key of SPINDREL_ENV_KEYS_TO_CLEAR) delete process.env[key]
}

export function addToolFolders(): void {
  if (process.platform !== 'darwin') return
  const { env } = process
  const current = env.PATH ?? ''
  const missing = NODE_PATH_CANDIDATES.filter((folder) => !current.includes(folder))
  if (missing.length > 0) env.PATH = `${missing.join(':')}:${current}`
}
