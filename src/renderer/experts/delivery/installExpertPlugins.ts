import { wait } from '../../../shared/wait'
import {
  isPluginDirInSandbox,
  isPluginLandingConfirmed,
  markPluginLandingConfirmed,
} from '../../skills/cloud/sandboxPlugins'
import { syncSkillsToRuntime } from '../../skills/delivery/syncSkillsToRuntime'
import type { ExpertPluginItem } from './pluginItems'

const LANDING_POLL_INTERVAL_MS = 1_500
const LANDING_POLL_TIMEOUT_MS = 60_000

/** A cloud sandbox, and a session that sees into this one and no other. */
export interface PluginSandbox {
  id: string
  /** An empty key means that no session opens, none at all the one that all canvases share. */
  withSession<T>(look: (sessionKey?: string) => Promise<T>): Promise<T>
  /** Nobody waits for it any more, or the session sees into another sandbox by now. */
  isLeft(): boolean
}

function deliver(sandboxId: string, plugins: ExpertPluginItem[]): void {
  syncSkillsToRuntime({ sandboxId, slugs: [], plugins }).catch((error: unknown) =>
    console.warn('[expertPluginPreinstall] 下发失败', error),
  )
}

/**
 * Puts experts' plug-ins into a sandbox, and answers whether all of them lie there after a minute. Only
 * what was seen counts: the backend tells of a delivery as done while it is still on its way.
 */
export async function installExpertPlugins(
  items: ExpertPluginItem[],
  { id, withSession, isLeft }: PluginSandbox,
): Promise<'ready' | 'failed'> {
  let missing = items.filter(({ slug }) => !isPluginLandingConfirmed(id, slug))
  if (missing.length === 0) return 'ready'

  async function look(sessionKey?: string): Promise<void> {
    const found: ExpertPluginItem[] = []
    for (const item of missing)
      if (await isPluginDirInSandbox(item.slug, sessionKey, item.marketplace)) found.push(item)
    if (isLeft()) return
    for (const { slug } of found) markPluginLandingConfirmed(id, slug)
    missing = missing.filter((item) => !found.includes(item))
  }

  await withSession(async (sessionKey) => {
    const canLook = sessionKey !== ''
    if (canLook) await look(sessionKey)
    if (missing.length === 0 || isLeft()) return
    deliver(id, missing)
    const start = Date.now()
    for (let attempt = 1; canLook && missing.length > 0 && !isLeft(); attempt++) {
      // Slow looks don't push the later ones back.
      const due = start + attempt * LANDING_POLL_INTERVAL_MS
      if (Math.max(due, Date.now()) >= start + LANDING_POLL_TIMEOUT_MS) break
      await wait(due - Date.now())
      await look(sessionKey)
    }
  })
  return missing.length === 0 ? 'ready' : 'failed'
}
