/*
 * Gathers the moves, stages, titles and covers that wait in the rows into one update, and clears
 * them once they were sent. `takeDirty` collects them, `buildCanvasUpdate` writes them into a
 * single request, and `forgetSent` takes them out of their rows. Each collected change holds the
 * row itself beside the values that left, so the two can be compared afterwards.
 */
import type { CanvasUpdate, NodeUpsert } from '../../records'
import { isEdgeRow, isNodeRow } from './rows'
import type { CanvasRow, NodeRow, Row } from './rows'

/** The values as they were when they left; newer ones may stand in the row by the time of the answer. */
export type DirtyChange =
  | { row: NodeRow; id: string; sent: Pick<NodeRow, 'position' | 'stage'> }
  | { row: CanvasRow; sent: Pick<CanvasRow, 'title' | 'cover'> }

export function takeDirty(rows: Row[], idOf: (key: string) => string | undefined): DirtyChange[] {
  return rows.flatMap((row): DirtyChange[] => {
    if (isEdgeRow(row)) return []
    if (!isNodeRow(row)) {
      const { title, cover } = row
      return title || cover ? [{ row, sent: { title, cover } }] : []
    }
    const { position, stage, isDeleted } = row
    const id = idOf(row.key)
    // A card without a stored id, or one to be deleted, is passed over, and its values stay in the
    // row.
    return id && !isDeleted && (position || stage) ? [{ row, id, sent: { position, stage } }] : []
  })
}

function upsertOf(
  id: string,
  { position, stage }: Pick<NodeRow, 'position' | 'stage'>,
): NodeUpsert {
  return {
    id: Number(id),
    ...(position && {
      has_position_x: true,
      position_x: position.x,
      has_position_y: true,
      position_y: position.y,
    }),
    ...(stage && { has_stage: true, stage: stage.value }),
  }
}

export function buildCanvasUpdate(canvas_id: number, changes: DirtyChange[]): CanvasUpdate {
  const nodes_upsert: NodeUpsert[] = []
  const update: CanvasUpdate = { canvas_id }
  for (const change of changes) {
    if ('id' in change) nodes_upsert.push(upsertOf(change.id, change.sent))
    else {
      const { title, cover } = change.sent
      if (title) Object.assign(update, { has_title: true, title: title.value })
      if (cover) Object.assign(update, { has_thumbnail: true, thumbnail_url: cover.value })
    }
  }
  return nodes_upsert.length > 0 ? { ...update, nodes_upsert } : update
}

/** What was changed again meanwhile stays. */
export function forgetSent({ row, sent }: DirtyChange): void {
  // Values are compared by identity. A card moved away and back to x 5 during the request holds a
  // new object, so it stays and goes out again. This needs values to be replaced, never changed in
  // place.
  const current = row as object as Record<string, unknown>
  for (const [name, value] of Object.entries(sent))
    if (value && current[name] === value) delete current[name]
}
