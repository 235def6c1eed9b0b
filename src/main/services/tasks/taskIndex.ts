import { readdirSync } from 'node:fs'
import path from 'node:path'
import { readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import { isRecord } from '../../../shared/isRecord'
import { homeFolders } from '../home/homeFolders'
import { hostLog } from '../log/hostLog'

type TaskIndex = Record<string, string>

let index: TaskIndex | undefined

const file = () => path.join(homeFolders.tasks(), '.task-index.json')

const isIndex = (value: unknown): value is TaskIndex =>
  isRecord(value) && Object.values(value).every((name) => typeof name === 'string')

/** Throws when it can't be read: another folder would take a task away from its files. */
const readIndex = (): TaskIndex =>
  readKept(file(), isIndex, (error) =>
    hostLog.warn('[Task] 读取 task-index 失败，使用空索引:', error.message),
  ) ?? {}

const folderNames = () => {
  try {
    return readdirSync(homeFolders.tasks())
  } catch {
    return []
  }
}

/** A name such as 2026-12-21-task-7; the number is never used twice. */
function nextName(known: TaskIndex): string {
  const numbers = [...Object.values(known), ...folderNames()].map((name) =>
    Number(/^\d{4}-\d{2}-\d{2}-task-(\d+)$/.exec(name)?.[1] ?? 0),
  )
  const now = new Date()
  const pad = (value: number) => String(value).padStart(2, '0')
  const day = `${now.getFullYear()}-${pad(now.getMonth() + 1)}-${pad(now.getDate())}`
  return `${day}-task-${Math.max(0, ...numbers) + 1}`
}

function change(next: TaskIndex): void {
  index = next
  try {
    writeWhole(file(), JSON.stringify(index, null, 2))
  } catch (error) {
    hostLog.warn('[Task] 写入 task-index 失败:', (error as Error).message)
  }
}

/** The folder name that a task has already. */
export function knownDirName(taskId: string): string | undefined {
  index ??= readIndex()
  return Object.hasOwn(index, taskId) ? index[taskId] : undefined
}

/** The folder name of a task; a task without one gets it now. */
export function getTaskDirName(taskId: string): string {
  const known = knownDirName(taskId)
  if (known) return known
  const name = nextName(index!)
  change({ ...index, [taskId]: name })
  return name
}

export function forgetTaskDir(taskId: string): void {
  const { [taskId]: _gone, ...others } = index ?? readIndex()
  change(others)
}

export const getTaskDirPath = (taskId: string) =>
  path.join(homeFolders.tasks(), getTaskDirName(taskId))
