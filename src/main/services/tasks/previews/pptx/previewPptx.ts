/*
 * Checks a requested path before handing it to `parsePptx`, and answers each refusal with its own
 * message.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import type { PptxPreview } from '../../../../../shared/hostServices'
import { isInsideRoot } from '../../../system/insideRoot'
import { parsePptx } from './parsePptx'

/** A presentation of a task's folder. */
export async function previewPptx(folder: string, filePath: string): Promise<PptxPreview> {
  const file = path.resolve(folder, String(filePath ?? ''))
  // Comes before the look at the disk, so a path outside gets the same answer whether or not a
  // file is there.
  if (!isInsideRoot(folder, file)) return { success: false, error: '非法路径' }
  if (!existsSync(file)) return { success: false, error: '文件不存在' }
  if (!/\.pptx$/i.test(file)) return { success: false, error: '仅支持 .pptx 格式' }
  return parsePptx(file)
}
