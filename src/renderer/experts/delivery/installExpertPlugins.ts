import { lookUntil } from '../../skills/cloud/lookUntil'
import {
  isPluginDirInSandbox,
  isPluginLandingConfirmed,
  markPluginLandingConfirmed,
} from '../../skills/cloud/sandboxPlugins'
import { syncSkillsToRuntime } from '../../skills/delivery/syncSkillsToRuntime'
import type { ExpertPluginItem } from './pluginItems'

const LANDING = { everyMs: 1_500, forMs: 60_000 }

/** A cloud sandbox, and a session that sees into this one and no other. */
export interface PluginSandbox {
  id: string
  /** An empty key means that no session opens, none at all the one that all canvases share. */
  withSession<T>(look: (sessionKey?: string) => Promise<T>): Promise<T>
  /** Nobody waits for it any more, or the session sees into another sandbox by now. */
  isLeft(): boolean
  /** The backend has no such plug-in, as far as it knows; what is seen later counts all the same. */
  onRefused(): void
}

async function deliver(
  plugins: ExpertPluginItem[],
  { id: sandboxId, isLeft, onRefused }: PluginSandbox,
): Promise<void> {
  try {
    const result = await syncSkillsToRuntime({ sandboxId, slugs: [], plugins })
    if (result.unavailablePluginSlugs.length > 0 && !isLeft()) onRefused()
  } catch (error) {
    console.warn('[expertPluginPreinstall] 下发失败', error)
  }
}

/**
 * Puts experts' plug-ins into a sandbox, and answers whether all of them lie there after a minute. Only
 * what was seen counts: the backend tells of a delivery as done while it is still on its way.
 */
export async function installExpertPlugins(
  items: ExpertPluginItem[],
  sandbox: PluginSandbox,
): Promise<'ready' | 'failed'> {
  const { id, withSession, isLeft } = sandbox
  let missing = items.filter(({ slug }) => !isPluginLandingConfirmed(id, slug))
  if (missing.length === 0) return 'ready'

  /** Answers whether there is nothing more to wait for. */
  async function look(sessionKey?: string): Promise<boolean> {
    const found: ExpertPluginItem[] = []
    for (const item of missing)
      if (await isPluginDirInSandbox(item.slug, sessionKey, item.marketplace)) found.push(item)
    if (isLeft()) return true
    for (const { slug } of found) markPluginLandingConfirmed(id, slug)
    missing = missing.filter((item) => !found.includes(item))
    return missing.length === 0
  }

  await withSession(async (sessionKey) => {
    const canLook = sessionKey !== ''
    if (canLook && (await look(sessionKey))) return
    void deliver(missing, sandbox)
    if (canLook) await lookUntil(() => look(sessionKey), LANDING)
  })
  return missing.length === 0 ? 'ready' : 'failed'
}
