import { cpSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { hostLog } from '../log/hostLog'
import { homeFolders } from './homeFolders'

interface MoveSteps {
  rename(from: string, to: string): void
  copy(from: string, to: string): void
}

const fileSystem: MoveSteps = {
  rename: renameSync,
  // Links that point into the folder itself must not lead back to the one that goes away.
  copy: (from, to) =>
    cpSync(from, to, { recursive: true, verbatimSymlinks: true, preserveTimestamps: true }),
}

/** The new folder appears only when it is complete, so a broken copy is tried again next time. */
function copyOver(from: string, to: string, steps: MoveSteps): void {
  const partial = `${to}.migrating`
  rmSync(partial, { recursive: true, force: true })
  try {
    steps.copy(from, partial)
    renameSync(partial, to)
  } catch (error) {
    rmSync(partial, { recursive: true, force: true })
    throw error
  }
}

/** Moves the task workspaces from their former place. */
export function migrateTasksDirIfNeeded(changes: Partial<MoveSteps> = {}): void {
  const steps = { ...fileSystem, ...changes }
  const from = homeFolders.legacyTasks()
  const to = homeFolders.tasks()
  if (!existsSync(from)) return
  if (existsSync(to)) return hostLog.info('[Migrate] 新 tasks 目录已存在，跳过迁移')
  try {
    mkdirSync(homeFolders.userFolder(), { recursive: true })
    try {
      steps.rename(from, to)
      return hostLog.info(`[Migrate] 已将旧 tasks 目录迁移: ${from} → ${to}`)
    } catch (error) {
      hostLog.warn(`[Migrate] rename 失败，改用复制: ${(error as Error).message}`)
    }
    copyOver(from, to, steps)
  } catch (error) {
    return hostLog.error(`[Migrate] tasks 目录迁移失败: ${(error as Error).message}`)
  }
  try {
    rmSync(from, { recursive: true })
    hostLog.info(`[Migrate] 已复制并删除旧目录: ${from} → ${to}`)
  } catch (error) {
    const { message } = error as Error
    hostLog.warn(`[Migrate] 删除旧 tasks 目录失败（保留原目录不影响功能）: ${message}`)
  }
}
