import {
  batchDeleteNodes,
  deleteEdge,
  deleteNode,
  updateCanvas,
  updateNode,
} from '../../canvasRequests'
import type { DelayedChange, StoredNode } from '../types'
import { isEdgeRow, isNodeRow } from './rows'
import type { CanvasRow, EdgeRow, NodeRow, Row } from './rows'
import type { RowStore } from './rowStore'
import { findSentNode, sendEdge, sendNode } from './sendRow'

export interface PumpParts {
  canvasId: number
  store: RowStore
  /** Runs the request, and keeps others about these records waiting. `refuse` takes the change back. */
  send(
    change: DelayedChange,
    taken: Row[],
    work: () => Promise<unknown>,
    refuse?: () => void,
  ): Promise<void>
  onStored(temporaryId: string, stored: StoredNode): void
}

/** Starts whatever of the given records can leave now. */
export function createPump({ canvasId, store, send, onStored }: PumpParts) {
  const { rows, ids, onBoard, drop, keep, adopt } = store

  const sendingOf = (row: Row) => ({
    canvasId,
    isKnown: (id: string) => onBoard.has(id),
    keep: () => keep(row),
  })

  function noteStored(row: NodeRow | EdgeRow, id: string): void {
    const stored = { id, image_url: isNodeRow(row) ? row.create?.node.image_url : undefined }
    store.resolve(row.key, stored)
    adopt(row, id)
    onStored(row.key.slice(2), stored)
  }

  /** Nobody knows whether its creation has arrived. */
  const sendUnansweredDeletion = (row: NodeRow) =>
    send('deleteNode', [row], async () => {
      const found = await findSentNode(sendingOf(row), row)
      if (found) adopt(row, found)
      else drop(row)
    })

  function pumpNode(row: NodeRow): void {
    const id = ids.idOf(row.key)
    if (row.isDeleted && !id) {
      if (row.create?.isSent) void sendUnansweredDeletion(row)
      else drop(row)
      return
    }
    if (row.create)
      return void send('createNode', [row], async () =>
        noteStored(row, await sendNode(sendingOf(row), row)),
      )
    const { updates } = row
    if (!updates || !id) return
    const forget = () => void (row.updates === updates && delete row.updates)
    const work = () => updateNode(canvasId, Number(id), updates).then(forget)
    void send('nodeUpdates', [row], work, forget)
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

  function pumpEdge(row: EdgeRow): void {
    const id = ids.idOf(row.key)
    if (row.isDeleted && id)
      return void send('deleteEdge', [row], async () => {
        await deleteEdge(canvasId, Number(id))
        drop(row)
      })
    // One that may have arrived has to be found before it can go.
    if (row.isDeleted && !row.create?.isSent) drop(row)
    else if (row.create) createEdgeOf(row)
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
    void send('scaffold', [row], () => updateCanvas(update).then(forget), forget)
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

  return (free: Row[]): void => {
    const nodes = free.filter(isNodeRow)
    const isLeaving = (row: NodeRow) => row.isDeleted && ids.idOf(row.key) && !row.create
    pumpDeletions(nodes.filter(isLeaving))
    // Lines go by what has become of their cards.
    nodes.filter((row) => !isLeaving(row)).forEach(pumpNode)
    for (const row of free) {
      if (isEdgeRow(row)) pumpEdge(row)
      else if (!isNodeRow(row)) pumpScaffold(row)
    }
  }
}
