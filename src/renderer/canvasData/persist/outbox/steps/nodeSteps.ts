import { uploadCanvasFile } from '../../../assets/uploadAsset'
import type { CanvasRequestError } from '../../../canvasRequest'
import { batchDeleteNodes, deleteNode, getCanvasDetail, updateNode } from '../../../canvasRequests'
import type { NodeUpdates } from '../../../records'
import { adoptNode, nodeKey, putNode } from '../context'
import type { OutboxContext } from '../context'
import { refuseCard } from '../refuseCard'
import type { PendingNode } from '../types'
import { createCard } from './createCard'
import { reviveCard } from './reviveCard'
import type { Step } from './types'

export function uploadStep(context: OutboxContext, { id, uploadName }: PendingNode): Step {
  const { changes } = context
  return {
    change: 'createNode',
    about: [nodeKey(id)],
    edits: [],
    isUpload: true,
    async run() {
      const image_url = await uploadCanvasFile(changes.pictures.get(id)!, uploadName!)
      const node = changes.nodes.get(id)
      if (!node?.creation) return
      const { uploadName: _done, ...rest } = node
      const meta = { ...node.creation.meta, image_url }
      putNode(context, { ...rest, creation: { ...node.creation, image_url, meta } })
      changes.put('pictures', id, undefined)
    },
    refuse: (error) => refuseCard(context, id, error),
  }
}

export function createStep(context: OutboxContext, { id, creation }: PendingNode): Step {
  return {
    change: 'createNode',
    about: [nodeKey(id)],
    async run() {
      context.unsure.add(nodeKey(id))
      const { node } = await createCard(context.canvasId, creation!)
      adoptNode(context, id, String(node.id))
    },
    refuse: (error) => refuseCard(context, id, error),
  }
}

/** What was changed again meanwhile still waits. */
function without(updates: NodeUpdates | undefined, sent: NodeUpdates): NodeUpdates | undefined {
  const rest = Object.entries(updates ?? {}).filter(
    ([name, value]) => value !== sent[name as keyof NodeUpdates],
  )
  return rest.length > 0 ? Object.fromEntries(rest) : undefined
}

export function updateStep(context: OutboxContext, { id, updates }: PendingNode): Step {
  const { canvasId, changes, answers } = context
  const settle = () => {
    const node = changes.nodes.get(id)
    if (!node) return
    const rest = without(node.updates, updates!)
    putNode(context, { ...node, updates: rest, written: rest && node.written })
  }
  return {
    change: 'nodeUpdates',
    about: [nodeKey(id)],
    async run() {
      try {
        await updateNode(canvasId, Number(id), updates!)
      } catch (error) {
        const isAnswer = (error as CanvasRequestError).code !== undefined
        const canvas = isAnswer && (await getCanvasDetail(canvasId).catch(() => undefined))
        if (canvas && reviveCard(context, id, canvas)) return
        throw error
      }
      settle()
      if (!changes.nodes.get(id)?.updates) answers.confirm(`update ${id}`)
    },
    refuse(error) {
      settle()
      answers.refuse(`update ${id}`, error)
    },
  }
}

export function deleteStep({ canvasId, changes, answers }: OutboxContext, ids: string[]): Step {
  const forget = () => ids.forEach((id) => changes.put('nodes', id, undefined))
  return {
    change: 'deleteNode',
    about: ids.map(nodeKey),
    async run() {
      if (ids.length === 1) await deleteNode(canvasId, Number(ids[0]))
      else await batchDeleteNodes(canvasId, ids.map(Number))
      forget()
      for (const id of ids) answers.confirm(`delete ${id}`)
    },
    refuse(error) {
      forget()
      for (const id of ids) answers.refuse(`delete ${id}`, error)
    },
  }
}
