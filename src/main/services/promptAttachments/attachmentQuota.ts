import { readdirSync, statSync } from 'node:fs'
import path from 'node:path'

const MAX_SESSION_ATTACHMENT_BYTES = 500 * 1024 * 1024

/** Bytes counted in each folder since the program started. */
const ledger = new Map<string, number>()

function scan(folder: string): number {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ name }) => statSync(path.join(folder, name), { throwIfNoEntry: false })?.size ?? 0)
      .reduce((sum, size) => sum + size, 0)
  } catch {
    return 0
  }
}

/** Counts before anything is written, so that attachments saved at once can't pass the limit together. */
export function reserveQuota(folder: string, bytes: number): void {
  const total = (ledger.get(folder) ?? scan(folder)) + bytes
  if (total > MAX_SESSION_ATTACHMENT_BYTES) throw new Error('会话附件总量已超出上限')
  ledger.set(folder, total)
}
