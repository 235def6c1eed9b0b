import { isRecord } from '../../../../shared/isRecord'
import { changeAuthStore, readAuthStore } from '../../auth/authStore'
import { hostLog } from '../../log/hostLog'
import { bindCanvasRuntimeApi, getCanvasRuntimeApi } from '../backend/bindingApi'
import type { CanvasRuntime, SessionBinding } from '../backend/types'
import { parseCanvasId } from '../sessionKey'
import { userKey } from './coordStore'

/** A conversation that was begun anew stands in for the session that the backend knows. */
type WaitingBinding = SessionBinding & { replaces?: string }

type Bindings = Record<string, WaitingBinding | undefined>

/** The sessions that the backend named last, by canvas. */
const boundSessions = new Map<string, string>()

const storeKey = () => userKey('qf_canvas_bindings')

function readAll(key = storeKey()): Bindings {
  const stored = key ? readAuthStore()[key] : undefined
  return isRecord(stored) ? (stored as Bindings) : {}
}

const change = (key: string, canvas: string, binding?: WaitingBinding): boolean =>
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
  const replaces = boundSessions.get(binding.topic_id)
  return key !== undefined && change(key, binding.topic_id, { ...binding, replaces })
}

export async function bindCanvas(binding: SessionBinding): Promise<void> {
  await bindCanvasRuntimeApi({
    canvas_id: parseCanvasId(binding.topic_id),
    runtime_id: binding.runtime_id ?? '',
    sandbox_id: binding.sandbox_id,
    corvale_session_id: binding.session_id,
    runtime_mode: binding.runtime_mode,
  })
  boundSessions.set(binding.topic_id, binding.session_id)
}

/** Another conversation may have taken the place of the one that waits. */
const isStillDue = (binding: WaitingBinding, { corvale_session_id: bound }: CanvasRuntime) =>
  !bound || bound === binding.replaces

/** Where a canvas's conversation is, also when the backend has yet to learn of it. */
export async function findCanvasRuntime(canvas: string): Promise<CanvasRuntime> {
  const bound = await getCanvasRuntimeApi(parseCanvasId(canvas))
  boundSessions.set(canvas, bound.corvale_session_id)
  const binding = readAll()[canvas]
  if (!binding) return bound
  bindWaiting()
  return isStillDue(binding, bound) ? waitingBinding(canvas)! : bound
}

async function bindLate(key: string, canvas: string): Promise<void> {
  const binding = readAll(key)[canvas]!
  try {
    const bound = await getCanvasRuntimeApi(parseCanvasId(canvas))
    // It waits for its own user, who has left.
    if (storeKey() !== key) return
    if (isStillDue(binding, bound)) await bindCanvas(binding)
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
