import type { ZuvRuntimeCapability } from '../../../shared/push'

/** Progress of the runtime's warm-up. */
export interface WarmupStatus {
  phase: 'preparing' | 'ready' | 'failed'
  hint: string
  percent?: number
}

export const LOCAL_RUNTIME_MISSING = '当前版本尚未包含本地运行时，任务将在云端运行'

/** Tasks run in the cloud: this version ships no runtime for the user's own machine. */
export const getZuvRuntimeCapability = async (): Promise<ZuvRuntimeCapability> => ({
  available: false,
  reason: LOCAL_RUNTIME_MISSING,
  platform: process.platform,
  arch: process.arch,
  target: '',
  version: '',
})

/** Nothing to prepare, so nothing is reported and the start goes on. */
export async function prewarmLocalRuntime(
  _onStatus: (status: WarmupStatus) => void,
): Promise<void> {}

export const retryLocalRuntime = async () => ({ ok: false, error: LOCAL_RUNTIME_MISSING })
