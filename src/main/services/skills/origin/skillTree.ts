import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'

export const ORIGIN_SCAN_MAX_FILES = 2_000
const ORIGIN_SKIP_DIRS = ['node_modules', '__pycache__', '.git', '.cache', 'dist', 'out']

interface SkillTreeFile {
  /** From the skill's folder, with forward slashes. */
  path: string
  size: number
  /** Nanoseconds, more than a number holds. */
  mtime: string
}

/** SHA-1 of a file; empty when it can't be read. */
export async function hashFileContent(file: string): Promise<string> {
  const hash = createHash('sha1')
  try {
    await pipeline(createReadStream(file), hash)
    return hash.digest('hex')
  } catch {
    return ''
  }
}

async function describe(folder: string, relative: string): Promise<SkillTreeFile[]> {
  const stats = await stat(path.join(folder, relative), { bigint: true }).catch(() => undefined)
  return stats ? [{ path: relative, size: Number(stats.size), mtime: String(stats.mtimeNs) }] : []
}

/** The files that make up a skill; what tools leave behind and links are no part of it. */
export async function walkSkillDir(
  folder: string,
): Promise<{ files: SkillTreeFile[]; truncated: boolean }> {
  const files: SkillTreeFile[] = []
  const open = ['']
  while (open.length > 0) {
    const parent = open.pop()!
    const entries = await readdir(path.join(folder, parent), { withFileTypes: true }).catch(
      () => [],
    )
    for (const entry of entries) {
      if (entry.name.startsWith('.')) continue
      const relative = parent ? `${parent}/${entry.name}` : entry.name
      if (entry.isDirectory()) {
        if (!ORIGIN_SKIP_DIRS.includes(entry.name)) open.push(relative)
      } else if (entry.isFile()) files.push(...(await describe(folder, relative)))
      if (files.length >= ORIGIN_SCAN_MAX_FILES) return { files, truncated: true }
    }
  }
  return { files, truncated: false }
}
