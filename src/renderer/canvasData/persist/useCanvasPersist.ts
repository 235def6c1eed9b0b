import { ref } from 'vue'
import { uploadCanvasFile } from '../assets/uploadAsset'
import {
  batchDeleteNodes,
  createEdge,
  createNode,
  deleteEdge,
  deleteNode,
  getCanvasDetail,
  updateCanvas,
  updateNode,
} from '../canvasRequests'
import type { NodeUpsert, WireId } from '../records'
import { loadCanvas } from './loadCanvas'
import type { CanvasPersist } from './types'

const DEBOUNCE_MS = 800

/** Keeps one open canvas stored. */
export function useCanvasPersist(canvasId: number): CanvasPersist {
  const ids = new Map<string, Promise<WireId>>()
  const idOf = async (id: string) => Number(await (ids.get(id) ?? id))
  const under = <T extends WireId>(temporaryId: string, id: Promise<T>) => {
    ids.set(temporaryId, id)
    id.catch(() => {})
    return id
  }

  let inFlight = 0
  async function track<T>(request: Promise<T>): Promise<T> {
    inFlight++
    try {
      return await request
    } finally {
      inFlight--
    }
  }

  const moved = new Map<string, Omit<NodeUpsert, 'id'>>()
  let fields: { has_title?: true; title?: string; has_thumbnail?: true; thumbnail_url?: string } =
    {}
  let timer = 0
  const cancelDebounce = () => {
    clearTimeout(timer)
    timer = 0
  }
  const isDirty = () => moved.size > 0 || Object.keys(fields).length > 0
  const later = () => {
    cancelDebounce()
    timer = window.setTimeout(() => void flushDirty(), DEBOUNCE_MS)
  }
  async function flushDirty(): Promise<void> {
    cancelDebounce()
    if (!isDirty()) return
    const [changes, changed] = [[...moved], fields]
    moved.clear()
    fields = {}
    const send = async () => {
      const nodes_upsert = await Promise.all(
        changes.map(async ([id, change]) => ({ id: await idOf(id), ...change })),
      )
      await updateCanvas({ canvas_id: canvasId, ...changed, nodes_upsert })
    }
    await track(send()).catch((error: Error) =>
      console.warn('[useCanvasPersist] flushDirty failed:', error.message),
    )
  }
  const mark = (id: string, change: Omit<NodeUpsert, 'id'>) => {
    moved.set(id, { ...moved.get(id), ...change })
    later()
  }

  return {
    loadCanvas: () => loadCanvas(canvasId, () => getCanvasDetail(canvasId)),
    async persistCreateNode(temporaryId, node, picture) {
      let image_url = node.image_url
      const create = async () => {
        if (picture) image_url = await uploadCanvasFile(picture.file, picture.uploadName)
        const meta = picture ? { ...node.meta, image_url } : node.meta
        const reply = await createNode(canvasId, {
          ...node,
          ...(image_url && { image_url }),
          ...(meta && { meta }),
        })
        return String(reply.node.id)
      }
      return { id: await under(temporaryId, track(create())), image_url }
    },
    async persistDeleteNode(id) {
      await track(deleteNode(canvasId, await idOf(id)))
    },
    async persistBatchDeleteNodes(all) {
      await track(batchDeleteNodes(canvasId, await Promise.all(all.map(idOf))))
    },
    persistCreateEdge(temporaryId, edge) {
      const create = async () => {
        const reply = await createEdge(canvasId, {
          source_node_id: await idOf(edge.source),
          target_node_id: await idOf(edge.target),
          edge_type: 'manual',
          source_handle: edge.sourceHandle,
          target_handle: edge.targetHandle,
        })
        return String(reply.edge.id)
      }
      return under(temporaryId, track(create()))
    },
    async persistDeleteEdge(id) {
      await track(deleteEdge(canvasId, await idOf(id)))
    },
    async persistScaffold(scaffold_type, layout) {
      await track(
        updateCanvas({
          canvas_id: canvasId,
          has_scaffold_type: true,
          scaffold_type,
          ...(layout !== undefined && { has_scaffold_layout: true, scaffold_layout: layout }),
        }),
      )
    },
    async persistNodeUpdates(id, updates) {
      await updateNode(canvasId, await idOf(id), updates)
    },
    markNodePositionDirty: (id, x, y) =>
      mark(id, { has_position_x: true, position_x: x, has_position_y: true, position_y: y }),
    markNodeStageDirty: (id, stage) => mark(id, { has_stage: true, stage }),
    markTitleDirty(title) {
      fields = { ...fields, has_title: true, title }
      later()
    },
    markThumbnailDirty(thumbnail_url) {
      fields = { ...fields, has_thumbnail: true, thumbnail_url }
      later()
    },
    flushDirty,
    flushUntilClean: flushDirty,
    cancelDebounce,
    beaconFlush: () => void flushDirty(),
    hasPendingChanges: () => isDirty() || inFlight > 0,
    async waitForInstant() {
      const end = Date.now() + 30_000
      while (inFlight > 0 && Date.now() < end)
        await new Promise((resolve) => setTimeout(resolve, 50))
    },
    isOffline: ref(false),
    onDelayed: () => {},
    captureThumbnail: async () => {},
    dispose: cancelDebounce,
  }
}
