import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'

const SESSION_FILE = 'session.v4.jsonl.zstd'

export const isValidSessionId = (id: string) => /^[\w-]+$/.test(id)

/** Whether the runtime has kept a session in one of its folders. */
export function hasLocalSession(sessionsDir: string, sessionId: string): boolean {
  if (!sessionsDir || !isValidSessionId(sessionId) || !existsSync(sessionsDir)) return false
  return readdirSync(sessionsDir).some(
    (group) =>
      group === sessionId || existsSync(path.join(sessionsDir, group, sessionId, SESSION_FILE)),
  )
}

/** True for a session in which nothing has been said, as far as the runtime noted. */
export function isLocalSessionBlank(projCacheDir: string, sessionId: string): boolean {
  if (!isValidSessionId(sessionId)) return false
  try {
    const text = readFileSync(path.join(projCacheDir, `${sessionId}.json`), 'utf8')
    return JSON.parse(text).record.rows.sessionListMetadata.val.blank === true
  } catch {
    return false
  }
}
