import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { DebugFlags } from '../../../shared/debugFlags'
import { getShell } from '../../../shell'

let flags: Omit<DebugFlags, 'configPath'> | undefined

export const debugFlagsFilePath = () => path.join(getShell().paths.userData, 'debug-flags.json')

/** Scopes as text; true stands for all of them. */
const normalizeCrvDebug = (raw: unknown): string =>
  typeof raw === 'string' ? raw : raw === true ? 'all' : ''

function readFile(): Record<string, unknown> {
  try {
    const content: unknown = JSON.parse(readFileSync(debugFlagsFilePath(), 'utf8'))
    return typeof content === 'object' && content ? (content as Record<string, unknown>) : {}
  } catch {
    return {}
  }
}

/** Read once: an edit of the file takes effect at the next start. */
export function readDebugFlags(): Omit<DebugFlags, 'configPath'> {
  if (!flags) {
    const { devTools, crvDebug, chatReplayDiag } = readFile()
    flags = {
      devTools: devTools === true,
      crvDebug: normalizeCrvDebug(crvDebug),
      chatReplayDiag: chatReplayDiag === true,
    }
  }
  return flags
}
