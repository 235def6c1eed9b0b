import { createEdge, deleteEdge } from '../../../canvasRequests'
import { adoptEdge, dropEdge, edgeKey } from '../context'
import type { OutboxContext } from '../context'
import type { PendingEdge } from '../types'
import type { Step } from './types'

export function connectStep(context: OutboxContext, { id, creation }: PendingEdge): Step {
  const { canvasId, answers } = context
  return {
    change: 'createEdge',
    about: [edgeKey(id)],
    async run() {
      context.unsure.add(edgeKey(id))
      const { edge } = await createEdge(canvasId, {
        source_node_id: Number(creation!.source),
        target_node_id: Number(creation!.target),
        edge_type: 'manual',
        source_handle: creation!.sourceHandle,
        target_handle: creation!.targetHandle,
      })
      adoptEdge(context, id, String(edge.id))
    },
    refuse(error) {
      answers.refuse(`connect ${id}`, error)
      dropEdge(context, id)
    },
  }
}

export function disconnectStep({ canvasId, changes, answers }: OutboxContext, id: string): Step {
  return {
    change: 'deleteEdge',
    about: [edgeKey(id)],
    async run() {
      await deleteEdge(canvasId, Number(id))
      changes.put('edges', id, undefined)
      answers.confirm(`disconnect ${id}`)
    },
    refuse(error) {
      changes.put('edges', id, undefined)
      answers.refuse(`disconnect ${id}`, error)
    },
  }
}
