/*
 * Sends the cloud agent calls to the backend: opening a conversation, pausing, updating the
 * runtime, and listing or restoring checkpoints. Opening and pausing run through a wrapper that
 * reports a failure with its duration and then rethrows it. The other calls hand their errors
 * straight to the caller, and the checkpoint code sorts those out itself.
 */
import type { RuntimeUpdateReply, RuntimeUpdateRequest } from '../../../../shared/hostServices'
import { startTiming } from '../../report/startTiming'
import { reportBusiness } from '../../report/reportBusiness'
import { post } from '../../backend/requestClient'
import type { ConversationRequest, SandboxConversation } from './types'

export const SANDBOX_BASE = '/zobrin/quenloft/v1'
/**
 * Runtime updates set their own limit; the other calls here leave it to the request client.
 */
const UPDATE_RUNTIME_TIMEOUT_MS = 35_000

/** Runs a call and reports its failure as a business event before passing it on. */
async function reporting<T>(name: string, fields: object, call: () => Promise<T>): Promise<T> {
  const timer = startTiming()
  try {
    // The await is needed: returning the bare promise would let a rejection leave without reaching
    // the catch.
    return await call()
  } catch (error) {
    const {
      message,
      name: kind,
      code,
      status,
    } = error as Error & { code?: unknown; status?: unknown }
    // The code wins over the status, so an error with just status 502 gives error_code '502', and
    // one with neither gives ''. The caller's fields are spread last and can replace those above.
    reportBusiness({
      name,
      status: 'fail',
      duration_ms: timer.elapsed(),
      error_msg: message || kind || String(error),
      error_code: String(code ?? status ?? ''),
      ...fields,
    })
    throw error
  }
}

export function getCloudAgentConversation(
  request: ConversationRequest,
): Promise<SandboxConversation> {
  const { sandbox_id: sandboxId, ...rest } = request
  // A blank id such as '  ' counts as absent: it is left out of the body and the event says
  // 'create'. Any other id is sent as given, untrimmed, with 'restore'.
  const reuse = Boolean(sandboxId?.trim())
  const data = reuse ? { sandbox_id: sandboxId, ...rest } : rest
  return reporting(
    'sandbox_api_get_conversation',
    { scene: request.scene, action: reuse ? 'restore' : 'create' },
    () => post({ url: `${SANDBOX_BASE}/cloud_agent/conversation`, data }),
  )
}

export async function pauseCloudAgentSandbox(sandboxId: string): Promise<void> {
  // Serves both as the request body and as the extra fields of a failure event.
  const data = { sandbox_id: sandboxId }
  await reporting('sandbox_api_pause_sandbox', data, () =>
    post({ url: `${SANDBOX_BASE}/cloud_agent/sandbox/pause`, data }),
  )
}

export async function updateRuntime(request: RuntimeUpdateRequest): Promise<RuntimeUpdateReply> {
  // One of the two ids is enough. With neither, the promise rejects before any request is sent.
  if (!request.sandbox_id && !request.runtime_id)
    throw new Error('缺少沙箱定位信息（sandbox_id 与 runtime_id 均为空），无法更新运行时能力')
  return post({
    url: `${SANDBOX_BASE}/cloud_agent/runtime/update`,
    data: request,
    timeoutMs: UPDATE_RUNTIME_TIMEOUT_MS,
  })
}

/** Both answers come in snake or camel case; the checkpoint code maps them. */
export function listCloudAgentCheckpoints(sandboxId: string): Promise<{ items?: unknown[] }> {
  return post({
    url: `${SANDBOX_BASE}/cloud_agent/conversation/checkpoints`,
    data: { sandbox_id: sandboxId },
  })
}

export function recreateCloudAgentConversation(request: {
  sandbox_id: string
  checkpoint_id?: string
}): Promise<Record<string, unknown>> {
  return post({ url: `${SANDBOX_BASE}/cloud_agent/conversation/recreate`, data: request })
}
