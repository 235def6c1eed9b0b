/*
 * Reads one file of the plans folder as text for a preview. The path is judged before the disk is
 * touched, then the file's kind and size before its content is read. Problems with the path or the
 * reading come back as an `error` text instead of being thrown.
 */
import { readFile, stat } from 'node:fs/promises'
import path from 'node:path'
import type { PlanService } from '../../../shared/hostServices'
import { getMainLocale } from '../config/hostLocale'
import { tMain } from '../config/hostTexts'
import { homeFolders } from '../home/homeFolders'
import { isInsideRoot } from '../system/insideRoot'

const MAX_BYTES = 5 * 1024 * 1024

const failure = (key: string) => ({ error: tMain(getMainLocale(), key) })

export const planService = {
  async readFile(filePath) {
    if (!filePath || typeof filePath !== 'string') return { error: '路径不能为空' }
    const file = path.resolve(filePath)
    const plans = homeFolders.plans()
    // The plans folder itself is let through, so that it gets the message about folders further
    // down.
    if (file !== plans && !isInsideRoot(plans, file)) return failure('file.illegalPath')
    try {
      const stats = await stat(file).catch(() => undefined)
      if (!stats) return failure('file.notFound')
      if (stats.isDirectory()) return failure('file.previewDirNotSupported')
      // Exactly 5 MiB still passes.
      if (stats.size > MAX_BYTES) return failure('file.tooLarge')
      const content = await readFile(file, 'utf8')
      return { type: 'text', content, ext: path.extname(file).toLowerCase(), size: stats.size }
    } catch (error) {
      const { message } = error as Error
      return message ? { error: message } : failure('file.readFailed')
    }
  },
} satisfies PlanService
