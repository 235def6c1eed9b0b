import { reactive } from 'vue'
import {
  isPluginLandingConfirmed,
  markPluginLandingConfirmed,
} from '../../skills/cloud/sandboxPlugins'
import { getInstalledSlugs, rememberInstalledSlugs } from '../../skills/delivery/skillInstallCache'
import { syncSkillsToRuntime } from '../../skills/delivery/syncSkillsToRuntime'
import { buildExpertPluginItems } from './pluginItems'
import type { ExpertPlugin, ExpertPluginItem } from './pluginItems'
import { findLandedPlugins, waitForPluginsLanded } from './waitForPluginsLanded'

type Outcome = 'ready' | 'failed'

/** Whether the chosen expert's plug-in lies in the user's cloud sandbox. */
export const expertPluginPreinstallState = reactive<{
  status: 'idle' | 'installing' | Outcome
  slug: string
}>({ status: 'idle', slug: '' })

/** By sandbox and plug-in. */
const running = new Map<string, Promise<Outcome>>()
let lastTarget = ''

function noteLanded(sandboxId: string, slugs: string[]): void {
  rememberInstalledSlugs(sandboxId, slugs, 'plugin')
  for (const slug of slugs) markPluginLandingConfirmed(sandboxId, slug)
}

/** From the cheapest look to the delivery; ends as soon as nothing is missing. */
export async function installExpertPlugins(
  sandboxId: string,
  items: ExpertPluginItem[],
  isStopped: () => boolean,
): Promise<Outcome> {
  const known = getInstalledSlugs(sandboxId, 'plugin')
  const unseen = items.filter(
    ({ slug }) => !known.includes(slug) && !isPluginLandingConfirmed(sandboxId, slug),
  )
  if (unseen.length === 0) return 'ready'
  const found = await findLandedPlugins(unseen)
  noteLanded(sandboxId, found)
  const missing = unseen.filter(({ slug }) => !found.includes(slug))
  if (missing.length === 0) return 'ready'

  // Not awaited: whether the folders arrive is what counts.
  syncSkillsToRuntime({
    sandboxId,
    slugs: [],
    plugins: missing,
    installedPluginSlugs: known,
  }).catch((error: unknown) => console.warn('[expertPluginPreinstall] 下发失败', error))
  const landed = await waitForPluginsLanded(missing, isStopped)
  noteLanded(sandboxId, landed)
  return landed.length === missing.length ? 'ready' : 'failed'
}

function installOnce(sandboxId: string, items: ExpertPluginItem[], target: string) {
  const key = `${sandboxId}::${target}`
  const run =
    running.get(key) ??
    installExpertPlugins(sandboxId, items, () => lastTarget !== target).finally(() =>
      running.delete(key),
    )
  running.set(key, run)
  return run
}

/**
 * Puts the chosen expert's plug-in into the user's cloud sandbox before the first message. Never fails:
 * what is missing then is delivered with the message.
 */
export async function preinstallExpertPluginToUserSandbox(
  expert?: ExpertPlugin | null,
): Promise<void> {
  const items = buildExpertPluginItems(expert)
  const target = items.map(({ slug }) => slug).join()
  lastTarget = target
  const tell = (status: typeof expertPluginPreinstallState.status) => {
    if (lastTarget === target) Object.assign(expertPluginPreinstallState, { status, slug: target })
  }
  if (!target) return tell('idle')
  tell('installing')
  try {
    const sandboxId = (await window.api.sandbox.getUserSandboxId()).trim()
    tell(sandboxId ? await installOnce(sandboxId, items, target) : 'failed')
  } catch (error) {
    console.warn('[expertPluginPreinstall]', error)
    tell('failed')
  }
}
