import { existsSync } from 'node:fs'
import { open, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { copyWhole } from '../../../files/copyWhole'
import { withdrawWrites, writeOrOwe } from '../../../files/lateWrites'
import { replaceFile } from '../../../files/replaceFile'
import { fsErrorCode } from '../../../files/retryWhileBusy'
import type { ChatCacheService, UnsentMessage } from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { isSafeSegment, ownTaskDir } from './cachePaths'

const UNSENT_DIRNAME = 'unsent'
const MESSAGE_FILENAME = 'message.json'

const folderOf = (taskId: string) => {
  const folder = ownTaskDir(taskId)
  return folder && path.join(folder, UNSENT_DIRNAME)
}

/** A message's own folder: its record, and the files that it names, by their place in it. */
const messageFolder = (taskId: string, id: unknown) => {
  const folder = folderOf(taskId)
  return folder && isSafeSegment(id) ? path.join(folder, id) : undefined
}

const FULL = ['ENOSPC', 'EDQUOT']

/** False when there is no room for them. One that is gone already is told when the message goes out. */
async function keepFiles(folder: string, { attachments }: UnsentMessage): Promise<boolean> {
  for (const [place, { filePath = '' }] of attachments.entries()) {
    const copy = path.join(folder, String(place))
    if (!path.isAbsolute(filePath) || filePath === copy) continue
    const failure = await copyWhole(filePath, copy).catch(fsErrorCode)
    if (failure && FULL.includes(failure)) return false
  }
  return true
}

/** In place before the disk has taken it: a program may be killed sooner than a machine loses power. */
async function writeSoon(file: string, content: string): Promise<void> {
  await replaceFile(file, (temporary) => writeFile(temporary, content, { mode: 0o600 }))
  const written = await open(file, 'r+')
  await written.sync().finally(() => written.close())
}

async function write(folder: string, message: UnsentMessage): Promise<void> {
  const hasFiles = await keepFiles(folder, message)
  await writeSoon(path.join(folder, MESSAGE_FILENAME), JSON.stringify(message))
  if (!hasFiles) throw new Error('No room for its files')
}

async function read(folder: string): Promise<UnsentMessage[]> {
  try {
    const message = JSON.parse(await readFile(path.join(folder, MESSAGE_FILENAME), 'utf8'))
    const attachments = (message as UnsentMessage).attachments.map((attachment, place) => {
      const copy = path.join(folder, String(place))
      return existsSync(copy) ? { ...attachment, filePath: copy } : attachment
    })
    return [{ ...message, attachments }]
  } catch {
    // It was never kept whole, or is just being removed.
    return []
  }
}

const tell = ({ message }: Error) => hostLog.error('[ChatCache] 保存未发送消息失败:', message)

/** Keeps what a user has said until the agent has it. */
export const unsentMessages = {
  async saveUnsentMessage(taskId, message) {
    const folder = messageFolder(taskId, message?.id)
    return folder !== undefined && writeOrOwe(folder, () => write(folder, message), tell)
  },

  async loadUnsentMessages(taskId) {
    const folder = folderOf(taskId)
    const ids = folder ? await readdir(folder).catch(() => []) : []
    const messages = await Promise.all(ids.toSorted().map((id) => read(path.join(folder!, id))))
    return messages.flat()
  },

  async removeUnsentMessage(taskId, id) {
    const folder = messageFolder(taskId, id)
    if (!folder) return
    await withdrawWrites(folder)
    // First what makes a message of it.
    await rm(path.join(folder, MESSAGE_FILENAME), { force: true }).catch(() => {})
    await rm(folder, { recursive: true, force: true }).catch(() => {})
  },
} satisfies Partial<ChatCacheService>
