import { isStoredId } from '../../../board/types'
import { edgeKey, nodeKey } from '../context'
import type { OutboxContext } from '../context'
import type { PendingNode } from '../types'
import { FIELDS_KEY, SCAFFOLD_KEY, flushStep, scaffoldStep } from './canvasSteps'
import { connectStep, disconnectStep } from './edgeSteps'
import { createStep, deleteStep, updateStep, uploadStep } from './nodeSteps'
import type { Step } from './types'

/** The requests that may go out now, each about other cards and lines than the rest. */
export function findSteps(
  context: OutboxContext,
  isFree: (key: string) => boolean,
  /** Moves are gathered until nothing has moved for a while. */
  isGathering: boolean,
): Step[] {
  const { nodes, edges, fields } = context.changes
  /** A card that was deleted elsewhere keeps its id until it is made anew. */
  const isStored = (id: string) => isStoredId(id) && !nodes.get(id)?.creation
  const steps: Step[] = []
  const deleted: string[] = []
  const moved: PendingNode[] = []
  for (const node of nodes.values()) {
    if (!isFree(nodeKey(node.id))) continue
    if (node.creation)
      steps.push(node.uploadName ? uploadStep(context, node) : createStep(context, node))
    else if (node.isDeleted) deleted.push(node.id)
    else if (node.updates) steps.push(updateStep(context, node))
    else moved.push(node)
  }
  if (deleted.length > 0) steps.push(deleteStep(context, deleted))
  for (const { id, creation, isDeleted } of edges.values()) {
    if (!isFree(edgeKey(id))) continue
    if (!creation) steps.push(disconnectStep(context, id))
    else if (!isDeleted && isStored(creation.source) && isStored(creation.target))
      steps.push(connectStep(context, { id, creation }))
  }
  if (fields.has('scaffold') && isFree(SCAFFOLD_KEY)) steps.push(scaffoldStep(context))
  const hasFields = fields.has('title') || fields.has('thumbnail_url')
  if (!isGathering && isFree(FIELDS_KEY) && (moved.length > 0 || hasFields))
    steps.push(flushStep(context, moved))
  return steps
}
