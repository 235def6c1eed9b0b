// What is known of workspaces stays in page storage for a day.
import { pageStore } from '../../classic/storage/pageStore'

const PREFIX = 'corvale:workspace-'
const KEPT_MS = 24 * 60 * 60 * 1000
/** In characters. Page storage holds five million, and the list of tasks must always fit too. */
const MOST_KEPT = 1_000_000

const isOutdated = (at = 0) => Date.now() - at > KEPT_MS

/** Outdated records go, and beyond the limit the oldest. */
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

export const forgetRecord = (name: string): void => pageStore.remove(PREFIX + name)

export function keepRecord(name: string, fields: object): void {
  const text = JSON.stringify({ at: Date.now(), ...fields })
  forgetRecord(name)
  makeRoom(text.length)
  if (text.length <= MOST_KEPT) pageStore.write(PREFIX + name, text)
}

export function readRecord<Fields>(name: string): Partial<Fields> | undefined {
  const record = pageStore.readJson<Partial<Fields> & { at?: number }>(PREFIX + name)
  if (!record || !isOutdated(record.at)) return record ?? undefined
  forgetRecord(name)
  return undefined
}
