import { pageStore } from '../classic/storage/pageStore'
import { SCOPE_PREFIX, scopedKey } from '../classic/storage/scope'
import type { NumberedTaskList } from '../../shared/hostServices'

/** The host reads the list under this name too, to learn which local tasks an account has. */
export const TASKS_KEY = 'tasks_v2'
/** Grows with every change of the list. */
const NUMBER_KEY = 'tasks_v2_number'

/** Lists on their way to the host, by account: only the latest is worth sending. */
const waiting = new Map<string, NumberedTaskList>()
let isSaving = false

async function saveWaiting(): Promise<void> {
  if (isSaving) return
  isSaving = true
  for (const [account, list] of waiting) {
    waiting.delete(account)
    try {
      await window.api.chatCache.saveTaskList(account, list)
    } catch {
      // Page storage has it, and the next change is copied anew.
    }
  }
  isSaving = false
}

/** Page storage reaches the disk seconds late; the host's copy does at once. */
export function copyTaskList(account: string, tasks: unknown[]): void {
  const key = scopedKey(account, NUMBER_KEY)
  const number = Number(pageStore.read(key)) + 1
  pageStore.write(key, String(number))
  waiting.set(account, { number, tasks })
  void saveWaiting()
}

/** After a crash the host may know more than page storage; nobody may have read the lists before. */
export async function restoreTaskLists(): Promise<void> {
  const accounts = Object.keys(localStorage)
    .filter((key) => key.startsWith(SCOPE_PREFIX) && key.endsWith(`:${NUMBER_KEY}`))
    .map((key) => key.slice(SCOPE_PREFIX.length, -NUMBER_KEY.length - 1))
  const known = accounts.map((one) => [one, Number(pageStore.read(scopedKey(one, NUMBER_KEY)))])
  const newer = await window.api.chatCache.loadNewerTaskLists(Object.fromEntries(known))
  for (const [account, { number, tasks }] of Object.entries(newer)) {
    pageStore.write(scopedKey(account, TASKS_KEY), JSON.stringify(tasks))
    pageStore.write(scopedKey(account, NUMBER_KEY), String(number))
  }
}
