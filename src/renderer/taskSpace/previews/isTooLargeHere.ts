import { LOCAL_FILE_MAX_BYTES } from '../../../shared/previewableMedia'
import { buildSandboxFileUrl } from './addresses'
import { panel } from './panel'
import type { PreviewState } from './types'

const TOO_LARGE_STATUS = 413

/** Whether the host refuses to hand out a file of this machine, since it is so large. */
export async function isTooLargeHere(state: PreviewState, path: string): Promise<boolean> {
  if (!panel().isLocalTask(state.taskId)) return false
  const size = panel().lookupListedFile(state, path)?.size
  if (size !== undefined) return size > LOCAL_FILE_MAX_BYTES
  const address = buildSandboxFileUrl(state.taskId, path)
  const response = await fetch(address, { method: 'HEAD' }).catch(() => undefined)
  return response?.status === TOO_LARGE_STATUS
}
