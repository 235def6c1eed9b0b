import { pageStore } from '../../../classic/storage/pageStore'
import { createWorkspaceListing } from '../../artifacts/workspaceListing'
import type { ListedFile, WorkspaceListing } from '../../artifacts/workspaceListing'

const PREFIX = 'corvale:workspace-'
const KEPT_MS = 24 * 60 * 60 * 1000
/** In characters. Page storage holds five million, and the list of tasks must always fit too. */
const MOST_KEPT = 1_000_000

interface ListingBefore {
  at: number
  /** What the user said, by which the turn is known after a replay. */
  message: string
  files: ListedFile[]
}

const keyOf = (taskId: string) => `${PREFIX}before:${taskId}`
const isOutdated = (at: number) => Date.now() - at > KEPT_MS

/** Outdated listings go, and beyond the limit the oldest. */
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

/** The files from before a task's last turn. They outlive the page, as the agent does, until the next one. */
export const listingBefore = {
  forget: (taskId: string) => pageStore.remove(keyOf(taskId)),

  keep(taskId: string, message: string, { files }: Pick<WorkspaceListing, 'files'>): void {
    const text = JSON.stringify({ at: Date.now(), message, files } satisfies ListingBefore)
    listingBefore.forget(taskId)
    if (text.length > MOST_KEPT) return
    makeRoom(text.length)
    pageStore.write(keyOf(taskId), text)
  },

  /** A sandbox has a clock of its own. */
  read(taskId: string, message: string, isLocal: boolean) {
    const kept = pageStore.readJson<ListingBefore>(keyOf(taskId))
    const isMeant = kept?.message === message && !isOutdated(kept.at)
    if (!isMeant) return undefined
    return {
      before: createWorkspaceListing(kept.files, isLocal),
      since: isLocal ? kept.at : undefined,
    }
  },
}
