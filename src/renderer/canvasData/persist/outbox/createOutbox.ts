import { ref } from 'vue'
import {
  batchDeleteNodes,
  deleteEdge,
  deleteNode,
  updateCanvas,
  updateNode,
} from '../../canvasRequests'
import { isCanvasNotFoundError } from '../../canvasRequest'
import type { DelayedChange, StoredNode } from '../types'
import { createBoardIds } from './boardIds'
import { buildCanvasUpdate, forgetSent, takeDirty } from './dirtyChanges'
import type { Disk } from './disk'
import { createRetries, isPassing } from './failures'
import { isDone, isEdgeRow, isNodeRow } from './rows'
import type { CanvasRow, EdgeRow, NodeRow, Row } from './rows'
import { findSentNode, sendEdge, sendNode } from './sendRow'

export interface OutboxListener {
  /** The backend has given a card or line its id. */
  onStored?(temporaryId: string, stored: StoredNode): void
  onDelayed?(change: DelayedChange, message: string): void
}

interface Settler {
  resolve(stored: StoredNode): void
  reject(error: unknown): void
}

/** Brings what is done on one board to the backend, however long that takes. */
export function createOutbox(canvasId: number, disk: Disk) {
  const rows = new Map<string, Row>()
  const ids = createBoardIds()
  const onBoard = new Set<string>()
  const busy = new Set<string>()
  const settlers = new Map<string, Settler[]>()
  const listeners = new Set<OutboxListener>()
  const told = new Set<string>()
  const isOffline = ref(false)
  const retries = createRetries(tryAgain)
  /** Nothing leaves before it is known what the backend has. */
  let isPaused = true
  let isStopped = false
  let isBlocked = false
  let isFlushing = false
  let inFlight = 0
  const ready = disk.load().then((kept) => {
    for (const row of kept) {
      rows.set(row.key, row)
      if ('id' in row && row.id) ids.learn(row.key, row.id)
    }
  })

  function keep(row: Row): void {
    // A record that was dropped while its request ran stays away.
    if (rows.get(row.key) !== row) return
    if (isDone(row)) drop(row)
    else disk.put(row)
  }

  function drop(row: Row): void {
    rows.delete(row.key)
    disk.remove(row.key)
    settle(row.key, ({ resolve }) => resolve({ id: ids.idOf(row.key) ?? '' }))
  }

  function settle(key: string, act: (settler: Settler) => void): void {
    const waiting = settlers.get(key) ?? []
    settlers.delete(key)
    waiting.forEach(act)
  }

  function tryAgain(): void {
    isBlocked = false
    pump()
    void flushDirty()
  }

  /** Trouble that passes keeps everything; a refusal ends the change. */
  function fail(change: DelayedChange, failed: Row[], error: unknown, refuse: () => void): void {
    if (isPassing(error)) {
      isBlocked = isOffline.value = true
      retries.later()
      const news = failed.filter(({ key }) => !told.has(change + key))
      for (const { key } of news) told.add(change + key)
      const { message } = error as Error
      if (news.length > 0) for (const one of listeners) one.onDelayed?.(change, message)
      return
    }
    for (const { key } of failed) settle(key, ({ reject }) => reject(error))
    refuse()
    if (isCanvasNotFoundError(error)) [...rows.values()].forEach(drop)
  }

  function arrived(): void {
    isBlocked = isOffline.value = false
    retries.arrived()
    told.clear()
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

  const sendingOf = (row: Row) => ({
    canvasId,
    isKnown: (id: string) => onBoard.has(id),
    keep: () => keep(row),
  })

  /** The backend has it under this id. */
  function adopt(row: NodeRow | EdgeRow, id: string): void {
    row.id = id
    delete row.create
    ids.learn(row.key, id)
    onBoard.add(id)
    keep(row)
    if (isNodeRow(row)) tellLines(row.key.slice(2), id)
  }

  /** After a restart nobody knows a card by its temporary id any more. */
  function tellLines(temporaryId: string, id: string): void {
    for (const row of rows.values()) {
      const edge = isEdgeRow(row) && row.create?.edge
      if (!edge || (edge.source !== temporaryId && edge.target !== temporaryId)) continue
      if (edge.source === temporaryId) edge.source = id
      if (edge.target === temporaryId) edge.target = id
      keep(row)
    }
  }

  function noteStored(row: NodeRow | EdgeRow, id: string): void {
    const stored = { id, image_url: isNodeRow(row) ? row.create?.node.image_url : undefined }
    settle(row.key, ({ resolve }) => resolve(stored))
    adopt(row, id)
    for (const one of listeners) one.onStored?.(row.key.slice(2), stored)
    scheduleFlush()
  }

  function pumpNode(row: NodeRow): void {
    const id = ids.idOf(row.key)
    const sending = sendingOf(row)
    if (row.isDeleted && !id) {
      if (!row.create?.isSent) return drop(row)
      return void send('deleteNode', [row], async () => {
        const found = await findSentNode(sending, row)
        if (found) adopt(row, found)
        else drop(row)
      })
    }
    if (row.create)
      return void send('createNode', [row], async () =>
        noteStored(row, await sendNode(sending, row)),
      )
    const { updates } = row
    if (!updates || !id) return
    const forget = () => void (row.updates === updates && delete row.updates)
    const work = () => updateNode(canvasId, Number(id), updates).then(forget)
    void send('nodeUpdates', [row], work, () => (forget(), keep(row)))
  }

  function pumpEdge(row: EdgeRow): void {
    const id = ids.idOf(row.key)
    if (row.isDeleted) {
      if (!id) return row.create?.isSent ? createEdgeOf(row) : drop(row)
      return void send('deleteEdge', [row], async () => {
        await deleteEdge(canvasId, Number(id))
        drop(row)
      })
    }
    if (row.create) createEdgeOf(row)
  }

  /** A line waits for both its cards, and goes with either. */
  function createEdgeOf(row: EdgeRow): void {
    const ends = [row.create!.edge.source, row.create!.edge.target].map((end) =>
      ids.keyOf('n', end),
    )
    const [source, target] = ends.map(ids.idOf)
    const isGone = (key: string) => {
      const node = rows.get(key) as NodeRow | undefined
      return node ? Boolean(node.isDeleted) : !ids.idOf(key)
    }
    if (ends.some(isGone)) return drop(row)
    if (source && target)
      void send('createEdge', [row], async () =>
        noteStored(row, await sendEdge(sendingOf(row), row, [source, target])),
      )
  }

  function pumpScaffold(row: CanvasRow): void {
    const { scaffold } = row
    if (!scaffold) return
    const { type, layout } = scaffold
    const forget = () => void (row.scaffold === scaffold && delete row.scaffold)
    const update = {
      canvas_id: canvasId,
      has_scaffold_type: true as const,
      scaffold_type: type,
      ...(layout !== undefined && { has_scaffold_layout: true as const, scaffold_layout: layout }),
    }
    const work = () => updateCanvas(update).then(forget)
    void send('scaffold', [row], work, () => (forget(), keep(row)))
  }

  function pumpDeletions(gone: NodeRow[]): void {
    const numbers = gone.map(({ key }) => Number(ids.idOf(key)))
    if (numbers.length === 0) return
    void send('deleteNode', gone, async () => {
      if (numbers.length === 1) await deleteNode(canvasId, numbers[0]!)
      else await batchDeleteNodes(canvasId, numbers)
      gone.forEach(drop)
    })
  }

  /** Starts whatever can leave now; requests about one record go one after the other. */
  function pump(): void {
    if (isPaused || isBlocked || isStopped) return
    const free = [...rows.values()].filter(({ key }) => !busy.has(key))
    const gone = free.filter(
      (row): row is NodeRow =>
        isNodeRow(row) && Boolean(row.isDeleted && ids.idOf(row.key) && !row.create),
    )
    pumpDeletions(gone)
    // Lines go by what has become of their cards.
    for (const row of free) if (isNodeRow(row) && !gone.includes(row)) pumpNode(row)
    for (const row of free) {
      if (isEdgeRow(row)) pumpEdge(row)
      else if (!isNodeRow(row)) pumpScaffold(row)
    }
  }

  let flushTimer: ReturnType<typeof setTimeout> | undefined
  const FLUSH_DELAY_MS = 800

  function scheduleFlush(): void {
    clearTimeout(flushTimer)
    flushTimer = setTimeout(() => void flushDirty(), FLUSH_DELAY_MS)
  }

  const cancelDebounce = (): void => {
    clearTimeout(flushTimer)
    flushTimer = undefined
  }

  /** Positions, stages, title and cover leave together. */
  async function flushDirty(): Promise<void> {
    cancelDebounce()
    const dirty = takeDirty([...rows.values()], ids.idOf)
    if (dirty.length === 0 || isFlushing || isPaused || isStopped) return
    isFlushing = true
    inFlight++
    try {
      await updateCanvas(buildCanvasUpdate(canvasId, dirty))
      arrived()
      for (const change of dirty) forgetSent(change)
    } catch (error) {
      fail(
        'canvasUpdate',
        dirty.map(({ row }) => row),
        error,
        () => dirty.forEach(forgetSent),
      )
    } finally {
      for (const { row } of dirty) keep(row)
      isFlushing = false
      inFlight--
      pump()
    }
    if (!isBlocked) await flushDirty()
  }

  function change<T extends Row>(key: string, mutate: (row: T) => void): void {
    const id = ids.idOf(key)
    const row = (rows.get(key) ?? { key, ...(id && { id }) }) as T
    mutate(row)
    rows.set(key, row)
    disk.put(row)
    isBlocked = false
    queueMicrotask(pump)
  }

  return {
    canvasId,
    ready,
    rows,
    ids,
    onBoard,
    isOffline,
    change,
    adopt,
    scheduleFlush,
    cancelDebounce,
    flushDirty,
    listen(listener: OutboxListener): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** Resolves once the backend has all of the record; rejects when it refuses a change. */
    settled(key: string): Promise<StoredNode> {
      const promise = new Promise<StoredNode>((resolve, reject) => {
        settlers.set(key, [...(settlers.get(key) ?? []), { resolve, reject }])
      })
      // Whoever asked may have left.
      promise.catch(() => {})
      return promise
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
