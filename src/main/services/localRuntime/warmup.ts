import { messageOf } from '../../../shared/messageOf'
import type { ZuvRuntimeCapability } from '../../../shared/push'
import { hostLog } from '../log/hostLog'
import { getMainWindow } from '../sandbox/serviceConfig'
import { sendPushEvent } from '../ipc/push'
import { probeZuvRuntimeCapability } from './bundle/capability'
import { prepareBundledRuntime } from './bundle/prepareBundledRuntime'
import type { ExtractProgress } from './bundle/extractBundle'
import { resolveZuvPaths } from './home/zuvPaths'
import { forgetAvailability, getLocalDeps } from './localTasks'

/** Progress of the runtime's warm-up. */
export interface WarmupStatus {
  phase: 'idle' | 'preparing' | 'ready' | 'failed'
  hint: string
  percent?: number
}

let phase: WarmupStatus['phase'] = 'idle'
let startedAt = 0
let failure = ''
let progress: ExtractProgress | undefined

function status(): WarmupStatus {
  const { done, total } = progress ?? { done: 0, total: 0 }
  if (phase !== 'preparing') return { phase, hint: failure }
  if (!total) return { phase, hint: '' }
  const hint = `正在解压本地运行环境 ${done} / ${total}…`
  return { phase, hint, percent: Math.round((done / total) * 100) }
}

/** Whether tasks can run on this machine now, and if not, whether waiting or another try may help. */
export async function getZuvRuntimeCapability(): Promise<ZuvRuntimeCapability> {
  const capability = probeZuvRuntimeCapability(resolveZuvPaths().root)
  const hindered = { ...capability, available: false, reason: status().hint, recoverable: true }
  if (phase === 'preparing')
    return { ...hindered, preparing: true, preparingMs: Date.now() - startedAt }
  return capability.available && failure ? hindered : capability
}

async function warmUp(): Promise<string> {
  const { available, reason } = probeZuvRuntimeCapability(resolveZuvPaths().root)
  if (!available) return reason
  try {
    await getLocalDeps().getRuntime()
    return ''
  } catch (error) {
    return messageOf(error) || '预热动作失败'
  }
}

/** Makes the runtime ready before the first task asks for it. */
async function runLocalWarmup(
  onStatus: (status: WarmupStatus) => void,
): Promise<{ ok: boolean; error?: string }> {
  const tell = async () => {
    onStatus(status())
    sendPushEvent(getMainWindow(), 'sandbox:runtimeCapability', await getZuvRuntimeCapability())
  }
  phase = 'preparing'
  startedAt = Date.now()
  failure = ''
  await tell()
  await prepareBundledRuntime((next) => {
    progress = next
    void tell()
  })
  progress = undefined
  forgetAvailability()
  failure = await warmUp()
  phase = failure ? 'failed' : 'ready'
  if (failure) hostLog.warn('[sandboxService] 本地运行时未预热：', failure)
  await tell()
  return { ok: !failure, ...(failure && { error: failure }) }
}

export const prewarmLocalRuntime = async (onStatus: (status: WarmupStatus) => void) =>
  void (await runLocalWarmup(onStatus))

export const retryLocalRuntime = () => runLocalWarmup(() => {})
