import { uploadCanvasFile } from '../assets/uploadAsset'
import { getCanvasDetail } from '../canvasRequests'
import { captureCover } from '../cover/captureCover'
import type { CanvasDetail } from '../records'
import { layOver } from './layOver'
import { loadCanvas } from './loadCanvas'
import type { CanvasRow, EdgeRow, NodeRow, Row } from './outbox/rows'
import { outboxOf } from './outboxes'
import type { CanvasPersist } from './types'

const WAIT_STEP_MS = 50
const MAX_WAIT_MS = 30_000

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** An editor's way to its stored canvas. */
export function useCanvasPersist(canvasId: number): CanvasPersist {
  const outbox = outboxOf(canvasId)
  const { settled } = outbox
  const unlisten: (() => void)[] = []
  const nodeKey = (id: string) => outbox.ids.keyOf('n', id)
  const edgeKey = (id: string) => outbox.ids.keyOf('e', id)

  function change<T extends Row>(key: string, mutate: (row: T) => void) {
    outbox.change(key, mutate)
    return settled(key)
  }
  const deleteNode = (id: string) => change(nodeKey(id), (row: NodeRow) => (row.isDeleted = true))
  const listen = (listener: Parameters<typeof outbox.listen>[0]) =>
    void unlisten.push(outbox.listen(listener))

  async function waitForInstant(): Promise<void> {
    const end = Date.now() + MAX_WAIT_MS
    while (!outbox.isQuiet() && Date.now() < end) await wait(WAIT_STEP_MS)
  }

  function markThumbnailDirty(value: string): void {
    outbox.change('canvas', (row: CanvasRow) => (row.cover = { value }))
    outbox.scheduleFlush()
  }

  return {
    /** Nothing leaves meanwhile, or it would be missing both among what is stored and what waits. */
    async loadCanvas() {
      outbox.pause()
      await outbox.ready
      await waitForInstant()
      try {
        let detail: CanvasDetail
        const read = async () => (detail = await getCanvasDetail(canvasId))
        const loaded = await loadCanvas(canvasId, read)
        return layOver(outbox, detail!, loaded)
      } finally {
        outbox.resume()
      }
    },

    persistCreateNode(temporaryId, node, picture) {
      const create = { node, ...(picture && { picture }) }
      return change(nodeKey(temporaryId), (row: NodeRow) => (row.create = create))
    },
    persistDeleteNode: deleteNode,
    persistBatchDeleteNodes: (ids) => Promise.all(ids.map(deleteNode)),
    persistNodeUpdates: (id, updates) =>
      change(nodeKey(id), (row: NodeRow) => (row.updates = { ...row.updates, ...updates })),

    persistCreateEdge(temporaryId, { source, target, sourceHandle, targetHandle }) {
      const idOf = (end: string) => outbox.ids.idOf(nodeKey(end)) ?? end
      const edge = { source: idOf(source), target: idOf(target), sourceHandle, targetHandle }
      return change(edgeKey(temporaryId), (row: EdgeRow) => (row.create = { edge }))
    },
    persistDeleteEdge: (id) => change(edgeKey(id), (row: EdgeRow) => (row.isDeleted = true)),

    persistScaffold: (type, layout) =>
      change('canvas', (row: CanvasRow) => (row.scaffold = { type, layout })),

    markNodePositionDirty(id, x, y) {
      outbox.change(nodeKey(id), (row: NodeRow) => (row.position = { x, y }))
      outbox.scheduleFlush()
    },
    markNodeStageDirty(id, value) {
      outbox.change(nodeKey(id), (row: NodeRow) => (row.stage = { value }))
      outbox.scheduleFlush()
    },
    markTitleDirty(value) {
      outbox.change('canvas', (row: CanvasRow) => (row.title = { value }))
      outbox.scheduleFlush()
    },
    markThumbnailDirty,

    flushDirty: outbox.flushDirty,
    flushUntilClean: outbox.flushDirty,
    beaconFlush: () => void outbox.flushDirty(),
    cancelDebounce: outbox.cancelDebounce,
    hasPendingChanges: outbox.hasPending,
    waitForInstant,

    /** A cover that can't be had costs nothing else. */
    async captureThumbnail(board) {
      try {
        const picture = await captureCover(board)
        const name = `canvas-thumb-${canvasId}-${Date.now()}.png`
        if (picture) markThumbnailDirty(await uploadCanvasFile(picture, name))
      } catch (error) {
        console.warn('[useCanvasPersist] captureThumbnail failed:', error)
      }
    },

    isOffline: outbox.isOffline,
    onDelayed: (onDelayed) => listen({ onDelayed }),
    onStored: (onStored) => listen({ onStored }),
    dispose: () => unlisten.forEach((stop) => stop()),
  }
}
