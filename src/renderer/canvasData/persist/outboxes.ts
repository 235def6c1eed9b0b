import { createDisk, forgetOnDisk } from './outbox/disk'
import { createOutbox } from './outbox/createOutbox'
import type { Outbox } from './outbox/createOutbox'

/** By canvas. They outlive their editors, since what was done goes on its way. */
const outboxes = new Map<number, Outbox>()

const account = () => window.UserStorage?.currentScopeId() || '?'

export function outboxOf(canvasId: number): Outbox {
  const outbox = outboxes.get(canvasId) ?? createOutbox(canvasId, createDisk(account(), canvasId))
  outboxes.set(canvasId, outbox)
  return outbox
}

/** A deleted canvas takes along what waits for it. */
export function forgetOutbox(canvasId: number): void {
  outboxes.get(canvasId)?.stop()
  outboxes.delete(canvasId)
  forgetOnDisk(account(), canvasId)
}

/** What waits stays on disk, until its own account is back. */
export function stopOutboxes(): void {
  for (const outbox of outboxes.values()) outbox.stop()
  outboxes.clear()
}
