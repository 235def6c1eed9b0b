/*
 * Turns a file's current text and its record of edits into rows to draw. The earlier text is
 * rebuilt from the edits and compared with the current one.
 */
import { splitDiffLines } from '../../conversation/artifacts/lineStats'
import type { ArtifactStoreItem } from '../types'
import { computeLineDiff, rebuildBeforeText } from './lineDiff'
import type { LineDiffRow } from './lineDiff'

function diff(text: string, { lastOp, edits = [] }: ArtifactStoreItem): LineDiffRow[] | null {
  if (lastOp === 'create') return computeLineDiff('', text)
  // Without recorded edits there is nothing to undo, so null leads to the plain rows below.
  const before = edits.length > 0 ? rebuildBeforeText(text, edits) : null
  return before === null ? null : computeLineDiff(before, text)
}

/** The lines of a changed file; all alike where nobody can say any more what was changed. */
export function changeRows(text: string, item: ArtifactStoreItem): LineDiffRow[] {
  // A created file too long to compare still shows every line as added.
  const isNew = item.lastOp === 'create'
  return (
    diff(text, item) ??
    splitDiffLines(text).map((line, index) =>
      isNew
        ? { type: 'add', newNo: index + 1, text: line }
        : { type: 'ctx', oldNo: index + 1, newNo: index + 1, text: line },
    )
  )
}
