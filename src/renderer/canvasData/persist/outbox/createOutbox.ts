import { ref } from 'vue'
import { isCanvasNotFoundError } from '../../canvasRequest'
import { updateCanvas } from '../../canvasRequests'
import type { DelayedChange, StoredNode } from '../types'
import { buildCanvasUpdate, forgetSent, takeDirty } from './dirtyChanges'
import type { Disk } from './disk'
import { createRetries, isPassing } from './failures'
import { createPump } from './pump'
import type { Row } from './rows'
import { createRowStore } from './rowStore'

export interface OutboxListener {
  /** The backend has given a card or line its id. */
  onStored?(temporaryId: string, stored: StoredNode): void
  onDelayed?(change: DelayedChange, message: string): void
}

const FLUSH_DELAY_MS = 800

/** Brings what is done on one board to the backend, however long that takes. */
export function createOutbox(canvasId: number, disk: Disk) {
  const store = createRowStore(disk)
  const { rows, ids, drop, keep } = store
  const busy = new Set<string>()
  const listeners = new Set<OutboxListener>()
  /** Delays that the user knows of. */
  const told = new Set<string>()
  const isOffline = ref(false)
  const retries = createRetries(tryAgain)
  /** Nothing leaves before it is known what the backend has. */
  let isPaused = true
  let isStopped = false
  /** Something has failed, and the next try is not due yet. */
  let isBlocked = false
  let isFlushing = false
  let inFlight = 0
  let flushTimer: ReturnType<typeof setTimeout> | undefined

  const pumpRows = createPump({
    canvasId,
    store,
    send,
    onStored(temporaryId, stored) {
      for (const one of listeners) one.onStored?.(temporaryId, stored)
      scheduleFlush()
    },
  })

  function pump(): void {
    if (isPaused || isBlocked || isStopped) return
    pumpRows([...rows.values()].filter(({ key }) => !busy.has(key)))
  }

  function tryAgain(): void {
    isBlocked = false
    pump()
    void flushDirty()
  }

  function arrived(): void {
    isBlocked = isOffline.value = false
    retries.arrived()
    told.clear()
  }

  function delay(change: DelayedChange, rowsOfIt: Row[], { message }: Error): void {
    isBlocked = isOffline.value = true
    retries.later()
    const news = rowsOfIt.filter(({ key }) => !told.has(change + key))
    for (const { key } of news) told.add(change + key)
    if (news.length > 0) for (const one of listeners) one.onDelayed?.(change, message)
  }

  /** Trouble that passes keeps everything; a refusal ends the change. */
  function fail(change: DelayedChange, failed: Row[], error: unknown, refuse: () => void): void {
    if (isPassing(error)) return delay(change, failed, error as Error)
    for (const { key } of failed) store.reject(key, error)
    refuse()
    failed.forEach(keep)
    if (isCanvasNotFoundError(error)) [...rows.values()].forEach(drop)
  }

  async function send(
    change: DelayedChange,
    taken: Row[],
    work: () => Promise<unknown>,
    refuse: () => void = () => taken.forEach(drop),
  ): Promise<void> {
    for (const { key } of taken) busy.add(key)
    inFlight++
    try {
      await work()
      arrived()
      taken.forEach(keep)
    } catch (error) {
      fail(change, taken, error, refuse)
    } finally {
      for (const { key } of taken) busy.delete(key)
      inFlight--
      pump()
    }
  }

  function scheduleFlush(): void {
    clearTimeout(flushTimer)
    flushTimer = setTimeout(() => void flushDirty(), FLUSH_DELAY_MS)
  }

  const cancelDebounce = (): void => clearTimeout(flushTimer)

  /** Positions, stages, title and cover leave together. */
  async function flushDirty(): Promise<void> {
    cancelDebounce()
    const dirty = takeDirty([...rows.values()], ids.idOf)
    if (dirty.length === 0 || isFlushing || isPaused || isStopped) return
    const taken = dirty.map(({ row }) => row)
    isFlushing = true
    inFlight++
    try {
      await updateCanvas(buildCanvasUpdate(canvasId, dirty))
      arrived()
      dirty.forEach(forgetSent)
    } catch (error) {
      fail('canvasUpdate', taken, error, () => dirty.forEach(forgetSent))
    } finally {
      taken.forEach(keep)
      isFlushing = false
      inFlight--
      pump()
    }
    if (!isBlocked) await flushDirty()
  }

  return {
    ...store,
    isOffline,
    scheduleFlush,
    cancelDebounce,
    flushDirty,
    change<T extends Row>(key: string, mutate: (row: T) => void): void {
      store.change(key, mutate)
      isBlocked = false
      queueMicrotask(pump)
    },
    listen(listener: OutboxListener): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    pause: () => void (isPaused = true),
    resume(): void {
      isPaused = false
      tryAgain()
    },
    isQuiet: () => inFlight === 0,
    /** What waits for another try doesn't count. */
    hasPending: () => inFlight > 0 || (rows.size > 0 && !isBlocked && !isStopped),
    stop(): void {
      isStopped = true
      retries.cancel()
      cancelDebounce()
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
