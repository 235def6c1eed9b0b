import { appendFileSync, readFileSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import type { ChatHistoryCache, ChatHistoryChange } from '../../../shared/hostServices'
import { isRecord } from '../../../shared/isRecord'

const HISTORY_FILENAME = 'history.json'
/** A line for each change since the history was written whole. */
const CHANGES_FILENAME = 'history-changes.jsonl'
/** So much is added in any case, however short the history is. */
const MIN_CHANGES_LENGTH = 64 * 1024

/** What each history has come to, by its folder: only a change of that can be added. */
const revisions = new Map<string, string | undefined>()

const placesIn = (folder: string) => ({
  history: path.join(folder, HISTORY_FILENAME),
  changes: path.join(folder, CHANGES_FILENAME),
})

export function writeHistory(folder: string, history: ChatHistoryCache): void {
  const { history: file, changes } = placesIn(folder)
  revisions.delete(folder)
  writeWhole(file, JSON.stringify(history))
  // Killed before this, the program finds changes of a history that is gone, and passes them over.
  rmSync(changes, { force: true })
  revisions.set(folder, history.revision)
}

/** False when the history has to be written whole: it is not the one that was changed, or grows too long. */
export function addChange(folder: string, change: ChatHistoryChange): boolean {
  const { history, changes } = placesIn(folder)
  const known = revisions.get(folder)
  if (!known || known !== change.after) return false
  const addedLength = statSync(changes, { throwIfNoEntry: false })?.size ?? 0
  if (addedLength > Math.max(MIN_CHANGES_LENGTH, statSync(history).size)) return false
  revisions.delete(folder)
  // Half a line that a full disk left behind ends here.
  const line = `\n${JSON.stringify({ ...change, savedAt: Date.now() })}`
  appendFileSync(changes, line, { mode: 0o600, flush: true })
  revisions.set(folder, change.revision)
  return true
}

type StoredChange = ChatHistoryChange & { savedAt: number }

/** Nothing for half a line, as a kill leaves it. */
function readChange(line: string): StoredChange | undefined {
  try {
    return JSON.parse(line) as StoredChange
  } catch {
    return undefined
  }
}

function readChanges(file: string): string[] {
  try {
    return readFileSync(file, 'utf8').split('\n')
  } catch {
    return []
  }
}

export function readHistory(folder: string): ChatHistoryCache | null {
  const { history, changes } = placesIn(folder)
  const stored = readKept(history, isRecord) as ChatHistoryCache | undefined
  if (!Array.isArray(stored?.turns)) return null
  if (stored.revision)
    for (const line of readChanges(changes)) {
      const change = readChange(line)
      if (change?.after !== stored.revision) continue
      Object.assign(stored.turns, change.turns)
      stored.turns.length = change.count
      stored.revision = change.revision
      stored.savedAt = change.savedAt
    }
  revisions.set(folder, stored.revision)
  return stored
}
