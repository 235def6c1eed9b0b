import { splitDiffLines } from '../../conversation/artifacts/lineStats'
import type { ArtifactStoreItem } from '../types'
import { computeLineDiff, rebuildBeforeText } from './lineDiff'
import type { LineDiffRow } from './lineDiff'

/** The lines of a changed file, which are made when they are drawn: there may be very many. */
export interface ChangeLines {
  count: number
  added: number
  removed: number
  slice(start: number, end: number): LineDiffRow[]
}

function fromRows(rows: LineDiffRow[]): ChangeLines {
  const countOf = (type: LineDiffRow['type']) => rows.filter((row) => row.type === type).length
  return {
    count: rows.length,
    added: countOf('add'),
    removed: countOf('del'),
    slice: (start, end) => rows.slice(start, end),
  }
}

/** Where nobody can say any more what was changed, all lines are alike. */
function fromText(text: string, isNew: boolean): ChangeLines {
  const lines = splitDiffLines(text)
  const toRow = (line: string, number: number): LineDiffRow =>
    isNew
      ? { type: 'add', newNo: number, text: line }
      : { type: 'ctx', oldNo: number, newNo: number, text: line }
  return {
    count: lines.length,
    added: isNew ? lines.length : 0,
    removed: 0,
    slice: (start, end) =>
      lines.slice(start, end).map((line, index) => toRow(line, start + index + 1)),
  }
}

function textBefore(text: string, { lastOp, edits = [], firstText }: ArtifactStoreItem) {
  if (lastOp === 'create') return ''
  return firstText ?? (edits.length > 0 ? rebuildBeforeText(text, edits) : null)
}

export function readChange(text: string, item: ArtifactStoreItem): ChangeLines {
  const before = textBefore(text, item)
  const rows = before === null ? null : computeLineDiff(before, text)
  return rows ? fromRows(rows) : fromText(text, item.lastOp === 'create')
}
