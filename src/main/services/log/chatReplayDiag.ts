import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'

const MAX_BYTES = 5 * 1024 * 1024
const ROTATE_CHECK_EVERY = 200

/** Starts full, so that the first write of a run looks at the size. */
let writesSinceCheck = ROTATE_CHECK_EVERY

export const chatReplayDiagFilePath = () => path.join(getShell().paths.logs, 'chat-replay-diag.log')

function rotate(file: string): void {
  try {
    mkdirSync(path.dirname(file), { recursive: true })
    const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0
    if (size > MAX_BYTES) renameSync(file, `${file}.1`)
  } catch {
    // The entry still goes to the file that is there.
  }
}

export function appendChatReplayDiag(entry: unknown): void {
  try {
    const file = chatReplayDiagFilePath()
    if (++writesSinceCheck >= ROTATE_CHECK_EVERY) {
      writesSinceCheck = 0
      rotate(file)
    }
    appendFileSync(file, `${new Date().toISOString()} ${JSON.stringify(entry)}\n`, { mode: 0o600 })
  } catch {
    // A diagnostic file is never worth a failure.
  }
}
