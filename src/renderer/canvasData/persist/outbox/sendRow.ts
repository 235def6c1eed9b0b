import { blobToBase64 } from '../../assets/uploadAsset'
import { createEdge, createNode, getCanvasDetail } from '../../canvasRequests'
import type { CanvasEdge, CanvasNode } from '../../records'
import type { EdgeEnds, EdgeRow, NodeRow } from './rows'

/** The storage says no in the same way as it says nothing. */
const MAX_FAILED_UPLOADS = 8

export class UploadRefused extends Error {}

async function upload(row: NodeRow): Promise<string> {
  const { file, uploadName } = row.create!.picture!
  const { success, url, error } = await window.api.uploadAttachmentToVambo({
    name: uploadName,
    base64: await blobToBase64(file),
    authToken: await window.api.getAuthToken(),
  })
  if (success && url) return url
  const count = (row.create!.failedUploads = (row.create!.failedUploads ?? 0) + 1)
  throw count < MAX_FAILED_UPLOADS ? new Error(error) : new UploadRefused(error)
}

/** By kind, place and text. */
export const isSameNode = (stored: CanvasNode, { node }: NonNullable<NodeRow['create']>): boolean =>
  stored.node_type === node.node_type &&
  stored.position_x === node.position_x &&
  stored.position_y === node.position_y &&
  (stored.content ?? '') === (node.content ?? '') &&
  (stored.title ?? '') === (node.title ?? '')

export const isSameEdge = (stored: CanvasEdge, source: string, target: string, edge: EdgeEnds) =>
  String(stored.source_node_id) === source &&
  String(stored.target_node_id) === target &&
  (stored.source_handle ?? null) === edge.sourceHandle &&
  (stored.target_handle ?? null) === edge.targetHandle

interface Sending {
  canvasId: number
  /** On the board already, so that it is no answer to a creation that got none. */
  isKnown(id: string): boolean
  /** Writes the row to disk as it stands. */
  keep(): void
}

/** What a creation without an answer has left behind, if it arrived. */
export async function findSentNode(
  { canvasId, isKnown }: Sending,
  { create }: NodeRow,
): Promise<string | undefined> {
  if (!create?.isSent) return undefined
  const { nodes } = await getCanvasDetail(canvasId)
  const found = nodes.find((node) => !isKnown(String(node.id)) && isSameNode(node, create))
  return found && String(found.id)
}

export async function sendNode(sending: Sending, row: NodeRow): Promise<string> {
  const { canvasId, keep } = sending
  const create = row.create!
  if (create.picture) {
    const address = await upload(row)
    const { meta } = create.node
    create.node = { ...create.node, image_url: address, meta: { ...meta, image_url: address } }
    delete create.picture
    keep()
  }
  const found = await findSentNode(sending, row)
  if (found) return found
  create.isSent = true
  keep()
  return String((await createNode(canvasId, create.node)).node.id)
}

export async function sendEdge(
  { canvasId, isKnown, keep }: Sending,
  row: EdgeRow,
  [source, target]: [string, string],
): Promise<string> {
  const { edge, isSent } = row.create!
  if (isSent) {
    const { edges } = await getCanvasDetail(canvasId)
    const found = edges.find(
      (one) => !isKnown(String(one.id)) && isSameEdge(one, source, target, edge),
    )
    if (found) return String(found.id)
  }
  row.create!.isSent = true
  keep()
  const reply = await createEdge(canvasId, {
    source_node_id: Number(source),
    target_node_id: Number(target),
    source_handle: edge.sourceHandle,
    target_handle: edge.targetHandle,
    edge_type: 'manual',
  })
  return String(reply.edge.id)
}
