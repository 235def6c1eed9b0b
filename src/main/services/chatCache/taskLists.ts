import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { writeOrOwe } from '../../../files/lateWrites'
import { writeLarge } from '../../../files/writeLarge'
import type { ChatCacheService, NumberedTaskList } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { getChatCacheRoot, isSafeSegment } from './cachePaths'

const TASKS_FILENAME = 'tasks.json'

const fileOf = (account: string) => path.join(getChatCacheRoot(), account, TASKS_FILENAME)

async function read(account: string): Promise<NumberedTaskList | undefined> {
  try {
    const list = JSON.parse(await readFile(fileOf(account), 'utf8')) as NumberedTaskList
    return Number.isFinite(list.number) && Array.isArray(list.tasks) ? list : undefined
  } catch {
    return undefined
  }
}

/** A second copy of each account's task list: page storage reaches the disk seconds late. */
export const taskLists = {
  async saveTaskList(account, list) {
    if (!isSafeSegment(account)) return false
    const file = fileOf(account)
    const tell = ({ message }: Error) => hostLog.warn('[ChatCache] 保存任务列表失败:', message)
    return writeOrOwe(file, () => writeLarge(file, JSON.stringify(list)), tell)
  },

  async loadNewerTaskLists(known) {
    const accounts = await readdir(getChatCacheRoot()).catch(() => [])
    const lists = await Promise.all(accounts.map(async (one) => [one, await read(one)] as const))
    const isNewer = ([account, list]: (typeof lists)[number]) =>
      list !== undefined && list.number > (known[account] ?? 0)
    return Object.fromEntries(lists.filter(isNewer)) as Record<string, NumberedTaskList>
  },
} satisfies Partial<ChatCacheService>
