import { wait } from '../../../../shared/wait'
import type { CanvasDetail } from '../../records'
import { createAnswers } from './answers'
import { edgeKey, nodeKey } from './context'
import type { OutboxContext, OutboxListener } from './context'
import { createEdits } from './edits'
import { createPendingChanges } from './pendingChanges'
import { createSender } from './sending/createSender'
import type { ChangeStore } from './types'

const GATHER_MS = 800
const LONGEST_WAIT_MS = 30_000
const LOOK_MS = 50

async function waitWhile(isSo: () => boolean): Promise<void> {
  const end = Date.now() + LONGEST_WAIT_MS
  while (isSo() && Date.now() < end) await wait(LOOK_MS)
}

/**
 * Brings the changes of one canvas to the backend. Each waits on disk until it is confirmed;
 * those about one card go one after the other, and the newest value wins.
 */
export function createOutbox(canvasId: number, store: ChangeStore, isOwnersTurn: () => boolean) {
  const changes = createPendingChanges(store)
  const context: OutboxContext = {
    canvasId,
    changes,
    answers: createAnswers(),
    unsure: new Set(),
    storedIds: new Map(),
    listeners: new Set(),
    isStopped: false,
  }
  let gathering: ReturnType<typeof setTimeout> | undefined
  const sender = createSender(context, isOwnersTurn, () => gathering !== undefined)

  async function restore(): Promise<void> {
    await changes
      .restore()
      .catch((error: Error) => console.warn('[canvas] kept changes not read:', error.message))
    for (const { id, creation, uploadName } of changes.nodes.values())
      if (creation && !uploadName) context.unsure.add(nodeKey(id))
    for (const { id, creation } of changes.edges.values())
      if (creation) context.unsure.add(edgeKey(id))
    // What was under way when the page was left.
    for (const key of changes.sent.keys()) sender.awaitArrival(key)
  }
  const restored = sender.alone(restore)

  const cancelGathering = () => {
    clearTimeout(gathering)
    gathering = undefined
  }
  const flush = () => {
    cancelGathering()
    sender.wake()
  }

  return {
    changes,
    answers: context.answers,
    edits: createEdits(context),
    async readCanvas(): Promise<CanvasDetail> {
      await restored
      return sender.readCanvas()
    },
    /** A name that is still to be stored must not follow this one. */
    async rename(store: () => Promise<unknown>): Promise<void> {
      await restored
      await sender.alone(store)
      changes.put('fields', 'title', undefined)
    },
    /** Everything is stored that can be by now, uploads too. */
    async whenStored(): Promise<void> {
      await restored
      flush()
      await waitWhile(() => sender.isBusy() || changes.sent.size > 0)
    },
    /** Something was changed that goes out at once. */
    send(id?: string): void {
      if (id) sender.offerAgain(nodeKey(id))
      sender.wake()
    },
    /** Something was changed that may change again in a moment. */
    sendSoon(): void {
      cancelGathering()
      gathering = setTimeout(flush, GATHER_MS)
    },
    flush,
    cancelGathering,
    isIdle: () => gathering === undefined && sender.isIdle(),
    whenIdle: () => waitWhile(() => !sender.isIdle()),
    isOffline: sender.isOffline,
    /** Until the returned function is called. */
    listen(listener: OutboxListener): () => void {
      context.listeners.add(listener)
      return () => void context.listeners.delete(listener)
    },
    /** No editor shows the canvas, and everything about it is stored. */
    isUnused: () => context.listeners.size === 0 && changes.isEmpty() && !sender.isRunning(),
    /** Its owner has left; what waits stays on disk. */
    stop(): void {
      context.isStopped = true
      cancelGathering()
      sender.stop()
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
