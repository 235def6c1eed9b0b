import { pageStore } from '../../../classic/storage/pageStore'
import type { ListedFile } from '../../artifacts/workspaceListing'

const PREFIX = 'corvale:workspace-'
const KEPT_MS = 24 * 60 * 60 * 1000
/** In characters. Page storage holds five million, and the list of tasks must always fit too. */
const MOST_KEPT = 1_000_000

export interface TurnBeginning {
  /** When the message went out, by this machine's clock. */
  at: number
  /** What the user said, by which the turn is known after a replay. */
  message: string
  /** What the workspace had then; absent until it is listed. */
  files?: ListedFile[]
}

const prefixOf = (taskId: string) => `${PREFIX}before:${taskId}:`
const keyOf = (taskId: string, at: number) => `${prefixOf(taskId)}${at}`
const isOutdated = (at: number) => Date.now() - at > KEPT_MS

/** What is outdated goes, and beyond the limit the oldest. */
function makeRoom(needed: number): void {
  const kept = pageStore
    .keys(PREFIX)
    .map((key) => ({ key, text: pageStore.read(key) ?? '' }))
    .map(({ key, text }) => ({
      key,
      size: text.length,
      at: Number(/"at":(\d+)/.exec(text)?.[1] ?? 0),
    }))
    .sort((one, other) => other.at - one.at)
  let total = needed
  for (const { key, size, at } of kept) {
    total += size
    if (total > MOST_KEPT || isOutdated(at)) pageStore.remove(key)
  }
}

/** How a task's workspace was before each turn whose files are yet to be found. Outlives the page, as the agent does. */
export const turnBeginnings = {
  forget: (taskId: string, at: number) => pageStore.remove(keyOf(taskId, at)),

  keep(taskId: string, beginning: TurnBeginning): void {
    const text = JSON.stringify(beginning)
    if (text.length > MOST_KEPT) return
    turnBeginnings.forget(taskId, beginning.at)
    makeRoom(text.length)
    pageStore.write(keyOf(taskId, beginning.at), text)
  },

  /** Nothing for a turn whose files were found meanwhile. */
  addFiles(taskId: string, at: number, files: ListedFile[]): void {
    const known = pageStore.readJson<TurnBeginning>(keyOf(taskId, at))
    if (known) turnBeginnings.keep(taskId, { ...known, files })
  },

  /** Newest first. */
  of: (taskId: string): TurnBeginning[] =>
    pageStore
      .keys(prefixOf(taskId))
      .flatMap((key) => pageStore.readJson<TurnBeginning>(key) ?? [])
      .filter(({ at }) => !isOutdated(at))
      .sort((one, other) => other.at - one.at),
}
