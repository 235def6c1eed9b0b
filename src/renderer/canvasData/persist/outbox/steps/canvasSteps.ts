import { reportBusiness } from '../../../../reporting/bizTracker'
import { updateCanvas } from '../../../canvasRequests'
import { nodeKey, putNode } from '../context'
import type { OutboxContext } from '../context'
import type { PendingFields, PendingNode } from '../types'
import type { Step } from './types'

export const SCAFFOLD_KEY = 'scaffold'
export const FIELDS_KEY = 'fields'

/** A field that was changed again meanwhile still waits. */
function settleField({ changes }: OutboxContext, name: keyof PendingFields, sent: unknown): void {
  if (sent !== undefined && changes.fields.get(name) === sent)
    changes.put('fields', name, undefined)
}

export function scaffoldStep(context: OutboxContext): Step {
  const { canvasId, changes, answers } = context
  const sent = changes.fields.get('scaffold') as NonNullable<PendingFields['scaffold']>
  const { type: scaffold_type, layout: scaffold_layout } = sent
  return {
    change: 'scaffold',
    about: [SCAFFOLD_KEY],
    async run() {
      await updateCanvas({
        canvas_id: canvasId,
        has_scaffold_type: true,
        scaffold_type,
        ...(scaffold_layout !== undefined && { has_scaffold_layout: true, scaffold_layout }),
      })
      settleField(context, 'scaffold', sent)
      if (!changes.fields.has('scaffold')) answers.confirm('scaffold')
    },
    refuse(error) {
      settleField(context, 'scaffold', sent)
      answers.refuse('scaffold', error)
    },
  }
}

/** Places, stages, title and cover go out together. */
export function flushStep(context: OutboxContext, nodes: PendingNode[]): Step {
  const { canvasId, changes } = context
  const title = changes.fields.get('title') as string | undefined
  const thumbnail_url = changes.fields.get('thumbnail_url') as string | undefined
  const settle = () => {
    settleField(context, 'title', title)
    settleField(context, 'thumbnail_url', thumbnail_url)
    for (const { id, position, stage } of nodes) {
      const now = changes.nodes.get(id)
      if (!now) continue
      const next = { ...now }
      if (now.position === position) delete next.position
      if (now.stage === stage) delete next.stage
      putNode(context, next)
    }
  }
  const reportFailure = (error: Error) => {
    const [canvas_id, error_msg] = [String(canvasId), error.message]
    reportBusiness({ name: 'canvas_save', status: 'fail', canvas_id, error_msg })
    console.warn('[useCanvasPersist] flushDirty failed:', error_msg)
  }
  const nodes_upsert = nodes.map(({ id, position, stage }) => ({
    id: Number(id),
    ...(position && {
      has_position_x: true as const,
      position_x: position.x,
      has_position_y: true as const,
      position_y: position.y,
    }),
    ...(stage !== undefined && { has_stage: true as const, stage }),
  }))
  const nodeKeys = nodes.map(({ id }) => nodeKey(id))
  const hasFields = title !== undefined || thumbnail_url !== undefined
  return {
    change: 'canvasUpdate',
    about: [FIELDS_KEY, ...nodeKeys],
    edits: [...(hasFields ? [FIELDS_KEY] : []), ...nodeKeys],
    async run() {
      try {
        await updateCanvas({
          canvas_id: canvasId,
          ...(nodes.length > 0 && { nodes_upsert }),
          ...(title !== undefined && { has_title: true, title }),
          ...(thumbnail_url !== undefined && { has_thumbnail: true, thumbnail_url }),
        })
      } catch (error) {
        reportFailure(error as Error)
        throw error
      }
      settle()
    },
    refuse: settle,
  }
}
