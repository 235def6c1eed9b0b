/*
 * Reads the runtime's session list page by page and picks the one in a given workspace that was
 * updated last. Rows of other folders, blank ones, children of other sessions and those without a
 * local copy are dropped, and the rest are sorted in memory.
 */
import path from 'node:path'
import type { ZuvSessionRow } from '../../../../shared/localRuntime'
import type { ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'
import { hasLocalSession, isValidSessionId } from './storedSessions'

async function* listSessions({ callRpc }: ZuvRuntimeInstance): AsyncGenerator<ZuvSessionRow> {
  const cursors = new Set<string>()
  let cursor: string | undefined
  do {
    const page = await callRpc('session/list', { _request: { ...(cursor && { cursor }) } })
    yield* page.sessions
    cursor = page.nextCursor
    // Without this check a cursor that comes back a second time would keep the loop running
    // forever.
    if (cursor && cursors.has(cursor)) throw new Error('本地历史分页游标重复，请重试')
    cursors.add(cursor ?? '')
  } while (cursor)
}

/** The newest session with a past in a workspace; empty when there is none. */
export async function findSession(
  runtime: ZuvRuntimeInstance,
  cwd: string,
  sessionsDir: string,
  warn: (message: string) => void,
): Promise<string> {
  const found: ZuvSessionRow[] = []
  for await (const row of listSessions(runtime)) {
    // An empty path would resolve to the process's own folder and could match by accident, so it
    // is ruled out first.
    const isOwn = row.cwd !== '' && path.resolve(row.cwd) === path.resolve(cwd)
    const isTask = !row.blank && !row.parentSessionId && row.origin !== 'subagent'
    if (isOwn && isTask && isValidSessionId(row.id) && hasLocalSession(sessionsDir, row.id))
      found.push(row)
  }
  found.sort((a, b) => b.updatedAt - a.updatedAt)
  const all = found.map(({ id, updatedAt }) => `${id}@${updatedAt}`).join(', ')
  if (found.length > 1) warn(`[findSession] 命中 ${found.length} 个本地会话，仅取最新：${all}`)
  return found[0]?.id ?? ''
}
