import { reactive } from 'vue'
import { SKILL_PRESENCE_SESSION_KEY, withReaderSession } from '../../skills/cloud/readerSession'
import { installExpertPlugins } from './installExpertPlugins'
import type { PluginSandbox } from './installExpertPlugins'
import { buildExpertPluginItems } from './pluginItems'
import type { ExpertPlugin, ExpertPluginItem } from './pluginItems'

type Outcome = 'ready' | 'failed'

/** Whether the chosen expert's plug-in lies in the user's cloud sandbox. */
export const expertPluginPreinstallState = reactive<{
  status: 'idle' | 'installing' | Outcome
  slug: string
}>({ status: 'idle', slug: '' })

/** By sandbox and plug-in. */
const running = new Map<string, Promise<Outcome>>()
let lastTarget = ''

function installOnce(id: string, items: ExpertPluginItem[], target: string) {
  const key = `${id}::${target}`
  const sandbox: PluginSandbox = {
    id,
    withSession: (look) => withReaderSession(SKILL_PRESENCE_SESSION_KEY, look),
    isLeft: () => lastTarget !== target,
    onRefused: () => void (expertPluginPreinstallState.status = 'failed'),
  }
  const run =
    running.get(key) ?? installExpertPlugins(items, sandbox).finally(() => running.delete(key))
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
