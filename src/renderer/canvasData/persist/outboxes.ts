import { readScopeId } from '../../classic/storage/scope'
import { createChangeStore, forgetChanges } from './outbox/changeStore'
import { createOutbox } from './outbox/createOutbox'
import type { Outbox } from './outbox/createOutbox'

/** They outlive their editors: what an editor began goes on, and the next one finds it. */
const outboxes = new Map<string, Outbox>()

/** Whatever they know more stands on the disk. */
function releaseUnused(): void {
  for (const [name, outbox] of outboxes) if (outbox.isUnused()) outboxes.delete(name)
}

export function outboxOf(canvasId: number): Outbox {
  releaseUnused()
  const account = readScopeId()
  const name = `${account}/${canvasId}`
  const outbox =
    outboxes.get(name) ??
    createOutbox(canvasId, createChangeStore(account, canvasId), () => readScopeId() === account)
  outboxes.set(name, outbox)
  return outbox
}

/** A deleted canvas takes along what waits for it. */
export function forgetOutbox(canvasId: number): void {
  const account = readScopeId()
  outboxes.get(`${account}/${canvasId}`)?.stop()
  outboxes.delete(`${account}/${canvasId}`)
  forgetChanges(account, canvasId).catch((error: Error) =>
    console.warn('[canvas] kept changes not removed:', error.message),
  )
}

/** The next account must not send what this one has left. */
export function stopOutboxes(): void {
  for (const outbox of outboxes.values()) outbox.stop()
  outboxes.clear()
}
