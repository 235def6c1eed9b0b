import { wait } from '../../../shared/wait'
import { isPluginDirInSandbox } from '../../skills/cloud/sandboxPlugins'
import { SKILL_PRESENCE_SESSION_KEY, withReaderSession } from '../../skills/cloud/readerSession'
import type { ExpertPluginItem } from './pluginItems'

const LANDING_POLL_INTERVAL_MS = 1_500
const LANDING_POLL_TIMEOUT_MS = 60_000

const probe = async (items: ExpertPluginItem[], sessionKey: string) => {
  const found: string[] = []
  for (const { slug, marketplace } of items)
    if (await isPluginDirInSandbox(slug, sessionKey, marketplace)) found.push(slug)
  return found
}

/** Which of them lie in the sandbox already; none when it can't be read. */
export const findLandedPlugins = (items: ExpertPluginItem[]): Promise<string[]> =>
  withReaderSession(SKILL_PRESENCE_SESSION_KEY, async (key) => (key ? probe(items, key) : []))

/** Looks for a minute until all of them lie in the sandbox, and answers those that do. */
export const waitForPluginsLanded = (
  items: ExpertPluginItem[],
  isStopped: () => boolean,
): Promise<string[]> =>
  withReaderSession(SKILL_PRESENCE_SESSION_KEY, async (key) => {
    const landed: string[] = []
    const start = Date.now()
    for (let attempt = 1; key && !isStopped(); attempt++) {
      const pending = items.filter(({ slug }) => !landed.includes(slug))
      landed.push(...(await probe(pending, key)))
      if (landed.length === items.length) break
      // Slow looks don't push the later ones back.
      const due = start + attempt * LANDING_POLL_INTERVAL_MS
      if (Math.max(due, Date.now()) >= start + LANDING_POLL_TIMEOUT_MS) break
      await wait(due - Date.now())
    }
    return landed
  })
