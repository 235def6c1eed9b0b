import { isRecord } from '../../../../shared/isRecord'
import { changeAuthStore, readAuthStore } from '../../auth/authStore'
import { hostLog } from '../../log/hostLog'
import { bindCanvasRuntimeApi, getCanvasRuntimeApi } from '../backend/bindingApi'
import type { CanvasRuntime, SessionBinding } from '../backend/types'
import { parseCanvasId } from '../sessionKey'
import { userKey } from './coordStore'

type Bindings = Record<string, SessionBinding | undefined>

const storeKey = () => userKey('qf_canvas_bindings')

function readAll(key = storeKey()): Bindings {
  const stored = key ? readAuthStore()[key] : undefined
  return isRecord(stored) ? (stored as Bindings) : {}
}

const change = (key: string, canvas: string, binding?: SessionBinding): boolean =>
  changeAuthStore((store) => {
    const { [canvas]: _, ...others } = readAll(key)
    store[key] = binding ? { ...others, [canvas]: binding } : others
  })

/** Of a canvas whose conversation the backend may not know yet. */
export function waitingBinding(canvas: string): CanvasRuntime | undefined {
  const binding = readAll()[canvas]
  if (!binding) return undefined
  const { sandbox_id, session_id: corvale_session_id, runtime_mode = '' } = binding
  return { sandbox_id, corvale_session_id, runtime_mode }
}

/** Keeps what the backend would not take. False when that can't be done. */
export function keepBinding(binding: SessionBinding): boolean {
  const key = storeKey()
  return key !== undefined && change(key, binding.topic_id, binding)
}

export const bindCanvas = (binding: SessionBinding): Promise<void> =>
  bindCanvasRuntimeApi({
    canvas_id: parseCanvasId(binding.topic_id),
    runtime_id: binding.runtime_id ?? '',
    sandbox_id: binding.sandbox_id,
    corvale_session_id: binding.session_id,
    runtime_mode: binding.runtime_mode,
  })

async function bindLate(key: string, canvas: string): Promise<void> {
  const binding = readAll(key)[canvas]!
  try {
    const bound = await getCanvasRuntimeApi(parseCanvasId(canvas))
    // It waits for its own user, who has left.
    if (storeKey() !== key) return
    // Another conversation may have taken its place.
    if (!bound.corvale_session_id) await bindCanvas(binding)
    if (readAll(key)[canvas] === binding) change(key, canvas)
  } catch (error) {
    hostLog.warn(`[sandboxService] ${canvas} is still not bound:`, error)
  }
}

let trying: Promise<unknown> | undefined

/** Tries once more to have the backend know of them all. */
export function bindWaiting(): void {
  const key = storeKey()
  if (!key || trying) return
  const late = Object.keys(readAll(key)).map((canvas) => bindLate(key, canvas))
  trying = Promise.all(late).finally(() => (trying = undefined))
}
