import { readFile, stat } from 'node:fs/promises'
import path from 'node:path'
import type {
  ClipboardFileEntry,
  ClipboardFiles,
  ClipboardReadOptions,
} from '../../../shared/hostServices'
import { mediaTypeOf } from '../../../shared/mediaTypes'
import { hostLog } from '../log/hostLog'
import { readClipboardPaths } from './clipboardPaths'
import { createInlineBudget } from './inlineBudget'
import { sanitizePaths } from './sanitizePaths'

async function describe(filePath: string): Promise<ClipboardFileEntry> {
  const name = path.basename(filePath)
  return {
    path: filePath,
    name,
    size: (await stat(filePath)).size,
    mediaType: mediaTypeOf(path.extname(name)),
  }
}

async function readClipboardFiles(options: ClipboardReadOptions): Promise<ClipboardFileEntry[]> {
  const { summary, candidates } = await readClipboardPaths()
  const { accepted, dropped } = await sanitizePaths(candidates)
  const counts = `sources=${summary} candidates=${candidates.length} accepted=${accepted.length}`
  const rest = dropped.length > 0 ? ` dropped=${JSON.stringify(dropped)}` : ''
  hostLog.info(`[clipboard] platform=${process.platform} ${counts}${rest}`)

  const budget = createInlineBudget(options)
  const files: ClipboardFileEntry[] = []
  for (const filePath of accepted) {
    const entry = await describe(filePath)
    files.push(entry)
    if (!budget.admits(entry)) continue
    try {
      const content = await readFile(filePath, 'base64')
      entry.dataUrl = `data:${entry.mediaType};base64,${content}`
      budget.spend(entry)
    } catch (error) {
      // An upload needs the bytes; a thumbnail can be missing.
      if (options.withData) throw error
      const reason = (error as Error).message
      hostLog.warn(`[clipboard] 图片预览字节读取失败，仅保留路径: ${filePath} (${reason})`)
    }
  }
  return files
}

/** The files that the user has copied in the file manager. */
export const clipboardService = {
  async readFiles(options?: ClipboardReadOptions): Promise<ClipboardFiles> {
    try {
      return { ok: true, files: await readClipboardFiles(options ?? {}) }
    } catch (error) {
      const { message } = error as Error
      hostLog.warn('[clipboard] readFiles failed:', message)
      return { ok: false, files: [], error: message }
    }
  },
}
