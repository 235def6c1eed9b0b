/*
 * Turns a file's text, which may arrive in parts, into rows to draw and counts of added and
 * removed lines. The text is first cut into numbered pieces. For a new file these are the result;
 * otherwise they are joined again and compared with the earlier text, provided the file is short
 * enough. If no comparison comes about, the pieces stand as context rows with both counts at zero.
 */
import { createPacer } from '../previews/text/createPacer'
import { cutIntoPieces } from '../previews/text/cutIntoPieces'
import type { TextParts } from '../previews/text/cutIntoPieces'
import type { ArtifactStoreItem } from '../types'
import { computeLineDiff, DIFF_MAX_LINES, rebuildBeforeText } from './lineDiff'
import type { LineDiffRow } from './lineDiff'

export interface Change {
  rows: LineDiffRow[]
  added: number
  removed: number
}

const countOf = (rows: LineDiffRow[], wanted: LineDiffRow['type']) =>
  rows.filter(({ type }) => type === wanted).length

type FileRecord = Pick<ArtifactStoreItem, 'lastOp' | 'edits' | 'firstText'>

function compare(text: string, { edits = [], firstText }: FileRecord): Change | undefined {
  // A stored first text wins over the edits, even an empty one. With neither there is nothing to
  // compare with.
  const before = firstText ?? (edits.length > 0 ? rebuildBeforeText(text, edits) : null)
  const rows = before === null ? null : computeLineDiff(before, text)
  return rows ? { rows, added: countOf(rows, 'add'), removed: countOf(rows, 'del') } : undefined
}

/** What was changed in a file. Where nobody can say that any more, all its lines are alike. */
export async function readChange(content: TextParts, record: FileRecord): Promise<Change> {
  const isNew = record.lastOp === 'create'
  const pace = createPacer()
  const rows: LineDiffRow[] = []
  // Counts the line breaks passed so far, so a piece starts at this plus one: after "a\nb\n" the
  // next row is number 3.
  let lineEnds = 0
  for await (const text of cutIntoPieces(content)) {
    if (text) rows.push({ type: isNew ? 'add' : 'ctx', newNo: lineEnds + 1, text })
    lineEnds += text.split('\n').length - 1
    await pace()
  }
  // A last line without a break counts too: "a\nb" has one break but two lines. An empty file has
  // no rows and counts 0.
  const isLastOpen = rows.length > 0 && !rows.at(-1)!.text.endsWith('\n')
  const count = lineEnds + (isLastOpen ? 1 : 0)
  if (isNew) return { rows, added: count, removed: 0 }
  // A long file gives false here and is never compared; a failed comparison gives undefined. Both
  // lead to the plain rows below.
  const changed = count <= DIFF_MAX_LINES && compare(rows.map(({ text }) => text).join(''), record)
  return changed || { rows, added: 0, removed: 0 }
}
