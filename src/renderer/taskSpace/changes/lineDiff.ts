import { splitDiffLines } from '../../conversation/artifacts/lineStats'
import type { ArtifactEdit } from '../../conversation/chatTurn'

export interface LineDiffRow {
  type: 'ctx' | 'add' | 'del'
  /** Counted from 1; absent in the text that doesn't have the line. */
  oldNo?: number
  newNo?: number
  /** Of several lines, where those that follow are of the same type. */
  text: string
}

/** Comparing every line with every other takes some 10 MB up to here. */
export const DIFF_MAX_LINES = 1500

/** At each pair of places: how many lines both texts have in common from there on. */
function countCommon(older: string[], newer: string[]) {
  const width = newer.length + 1
  const table = new Uint32Array((older.length + 1) * width)
  for (let i = older.length - 1; i >= 0; i--)
    for (let j = newer.length - 1; j >= 0; j--)
      table[i * width + j] =
        older[i] === newer[j]
          ? table[(i + 1) * width + j + 1]! + 1
          : Math.max(table[(i + 1) * width + j]!, table[i * width + j + 1]!)
  return (i: number, j: number) => table[i * width + j]!
}

/** Null when one of the texts is too long to compare. */
export function computeLineDiff(before: string, after: string): LineDiffRow[] | null {
  const [older, newer] = [splitDiffLines(before), splitDiffLines(after)]
  if (Math.max(older.length, newer.length) > DIFF_MAX_LINES) return null
  const common = countCommon(older, newer)
  const rows: LineDiffRow[] = []
  let [i, j] = [0, 0]
  while (i < older.length || j < newer.length) {
    const isOldLeft = i < older.length
    const isNewLeft = j < newer.length
    if (isOldLeft && isNewLeft && older[i] === newer[j])
      rows.push({ type: 'ctx', oldNo: i + 1, newNo: ++j, text: older[i++]! })
    else if (isOldLeft && (!isNewLeft || common(i + 1, j) >= common(i, j + 1)))
      rows.push({ type: 'del', oldNo: i + 1, text: older[i++]! })
    else rows.push({ type: 'add', newNo: j + 1, text: newer[j++]! })
  }
  return rows
}

/** Undoes the recorded edits, the last one first. Null when the text has changed in other ways since. */
export function rebuildBeforeText(text: string, edits: ArtifactEdit[]): string | null {
  let before = text
  for (const { oldText = '', newText } of edits.toReversed()) {
    // What was only taken out has left no trace to find.
    if (!newText) continue
    const at = before.indexOf(newText)
    if (at < 0) return null
    before = before.slice(0, at) + oldText + before.slice(at + newText.length)
  }
  return before
}
