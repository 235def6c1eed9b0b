/*
 * Readies the runtime that ships as a zip beside an installed program: it has the zip unpacked,
 * points the program at the resulting folder and then removes older ones. The module keeps one
 * promise, which callers share while the work runs and after it succeeds. A program that isn't
 * packaged, or has no zip, ends at once and changes nothing.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../../shell'
import { hostLog } from '../../log/hostLog'
import { setPackagedRuntimeRoot } from '../home/zuvPaths'
import { cleanupStaleExtracted, ensureRuntimeExtracted } from './extractBundle'
import type { ExtractProgress } from './extractBundle'

let preparation: Promise<void> | undefined

async function prepare(onProgress: (progress: ExtractProgress) => void): Promise<void> {
  const { isPackaged, paths } = getShell()
  const folder = path.join(paths.resources, 'zuv')
  const zipPath = path.join(folder, 'runtime.zip')
  if (!isPackaged || !existsSync(zipPath)) return
  hostLog.info(`[sandboxService] 检测到单文件运行时，开始解压（pid=${process.pid}）`)
  const started = Date.now()
  const { root, extracted, error } = await ensureRuntimeExtracted({
    zipPath,
    userDataPath: paths.userData,
    sevenZipPath: process.platform === 'win32' ? path.join(folder, '7za.exe') : '',
    onProgress,
  })
  if (!root) {
    // Cleared so that the next call tries again; those who wait on this attempt still see it
    // resolve.
    preparation = undefined
    return hostLog.error('[sandboxService] 运行时解压失败，回退包内目录：', error)
  }
  setPackagedRuntimeRoot(root)
  const removed = cleanupStaleExtracted(paths.userData, path.basename(root))
  const how = extracted ? '本次解压' : '命中缓存'
  const left = removed > 0 ? `，清理旧版本 ${removed} 个` : ''
  const took = `${Date.now() - started}ms`
  hostLog.info(`[sandboxService] 运行时已就绪（${how}）：${root}，耗时 ${took}${left}`)
}

/** Unpacks the runtime of an installed program, once for all who ask. */
export function prepareBundledRuntime(
  onProgress: (progress: ExtractProgress) => void,
): Promise<void> {
  // Only the callback of the call that starts the work hears of progress.
  preparation ??= prepare(onProgress)
  return preparation
}
