/*
 * Clears out prompt attachments by the time of their last change, looking only at files that lie
 * directly in the folder. Failures are logged or passed over, except when the folder itself can't
 * be created: that error reaches the caller.
 */
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { hostLog } from '../log/hostLog'
import { homeFolders } from './homeFolders'

const MAX_AGE_MS = 24 * 60 * 60 * 1000

function removeIfOld(file: string, now: number): boolean {
  try {
    // An age of exactly 24 hours still counts as young.
    if (now - statSync(file).mtimeMs <= MAX_AGE_MS) return false
    rmSync(file)
    return true
  } catch {
    // A file that can't be examined or deleted is not counted, and the others are still tried.
    return false
  }
}

/** Attachments that were saved without a session are of use for a day. */
export function sweepPromptAttachments(now = Date.now()): void {
  const folder = homeFolders.promptAttachments()
  mkdirSync(folder, { recursive: true })
  try {
    const files = readdirSync(folder, { withFileTypes: true }).filter((entry) => entry.isFile())
    const removed = files.filter(({ name }) => removeIfOld(path.join(folder, name), now)).length
    if (removed > 0) hostLog.info(`[PromptAttachments] 启动清理：删除 ${removed} 个 24h 前的旧附件`)
  } catch (error) {
    hostLog.warn('[PromptAttachments] 启动清理失败:', (error as Error).message)
  }
}
