import type { PlanEntry } from '../../conversation/chatTurn'

const extractChapterNum = ({ content }: PlanEntry): number => {
  const found = /chapter\s+(\d+)/i.exec(content) ?? /章节\s*(\d+)/.exec(content)
  return found ? Number(found[1]) : Infinity
}

/** By chapter, where steps name one; the others keep their order behind them. */
export const sortedEntries = (entries: PlanEntry[]): PlanEntry[] =>
  entries
    .map((entry) => ({ entry, chapter: extractChapterNum(entry) }))
    .toSorted((a, b) => (a.chapter === b.chapter ? 0 : a.chapter - b.chapter))
    .map(({ entry }) => entry)
