import type { ArtifactEdit } from '../chatTurn'

export interface LineStats {
  added: number
  removed: number
}

/** Comparing every line with every other takes some milliseconds up to here. */
const MAX_COMPARISONS = 4_000_000

/** The line break at the end of a text begins no line. */
export function splitDiffLines(text: string): string[] {
  const lines = text ? text.split('\n') : []
  if (lines.at(-1) === '') lines.pop()
  return lines
}

/** The length of the longest common subsequence; one row of the table is enough for it. */
function countCommonInOrder(older: string[], newer: string[]): number {
  const row = new Uint32Array(newer.length + 1)
  for (const line of older) {
    let diagonal = 0
    for (let i = 0; i < newer.length; i++) {
      const above = row[i + 1]!
      row[i + 1] = line === newer[i] ? diagonal + 1 : Math.max(above, row[i]!)
      diagonal = above
    }
  }
  return row.at(-1)!
}

/** Lines that only moved count as common here. */
function countCommonInAnyOrder(older: string[], newer: string[]): number {
  const left = new Map<string, number>()
  for (const line of older) left.set(line, (left.get(line) ?? 0) + 1)
  return newer.filter((line) => {
    const count = left.get(line) ?? 0
    left.set(line, count - 1)
    return count > 0
  }).length
}

export function diffLineStats(older: string[], newer: string[]): LineStats {
  const shorter = Math.min(older.length, newer.length)
  let start = 0
  while (start < shorter && older[start] === newer[start]) start++
  let end = 0
  while (end < shorter - start && older.at(-1 - end) === newer.at(-1 - end)) end++
  const before = older.slice(start, older.length - end)
  const after = newer.slice(start, newer.length - end)
  const isSmall = before.length * after.length <= MAX_COMPARISONS
  const common = (isSmall ? countCommonInOrder : countCommonInAnyOrder)(before, after)
  return { added: after.length - common, removed: before.length - common }
}

const statsOfEdits = new WeakMap<ArtifactEdit, LineStats>()

/** Compares the two texts of an edit once: lists ask for its lines whenever they are drawn. */
function editStats(edit: ArtifactEdit): LineStats {
  const known = statsOfEdits.get(edit)
  if (known) return known
  const { oldText = '', newText } = edit
  const stats = diffLineStats(splitDiffLines(oldText), splitDiffLines(newText))
  statsOfEdits.set(edit, stats)
  return stats
}

export function computeEditStats(edits: ArtifactEdit[] = []): {
  addedLines: number
  removedLines: number
} {
  const stats = edits.map(editStats)
  const sum = (field: keyof LineStats) => stats.reduce((total, one) => total + one[field], 0)
  return { addedLines: sum('added'), removedLines: sum('removed') }
}
