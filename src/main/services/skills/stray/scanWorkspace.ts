import type { Dirent } from 'node:fs'
import { lstat, readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import type { StraySkillCandidate } from '../../../../shared/hostServices'
import { isReservedSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { SKILL_MD } from '../store/paths'
import { readSkillMdIdentity, resolveStraySlug } from './strayIdentity'

const MAX_DEPTH = 3
const MAX_CANDIDATES = 20
const MAX_SKILL_BYTES = 50 * 1024 * 1024
const SKIP_DIR_NAMES = [
  'node_modules',
  '.git',
  '.spindrel',
  '.claude',
  '.agents',
  'attachments',
  'dist',
  'build',
  'out',
]

export interface StrayScan {
  workspaceDir: string
  /** Older folders were there before the task. */
  since: number
  /** When the user removed the skill of that slug. */
  getRemovedAt: (slug: string) => number | undefined
  /** An official skill, whose place no copy takes. */
  isProtectedSlug: (slug: string) => boolean
}

const list = (folder: string): Promise<Dirent[]> =>
  readdir(folder, { withFileTypes: true }).catch(() => [])

export async function hasWrittenSkillMd(folder: string): Promise<boolean> {
  const stats = await stat(path.join(folder, SKILL_MD)).catch(() => undefined)
  return stats !== undefined && stats.isFile() && stats.size > 0
}

/** When the agent wrote it; 0 when that can't be told. */
async function skillDirFreshness(folder: string): Promise<number> {
  try {
    const [manifest, own] = await Promise.all([stat(path.join(folder, SKILL_MD)), stat(folder)])
    return Math.max(manifest.mtimeMs, own.birthtimeMs > 0 ? own.birthtimeMs : own.mtimeMs)
  } catch {
    return 0
  }
}

/** Stops as soon as the budget is spent. */
async function measureBytes(folder: string, budget: number): Promise<number> {
  let total = 0
  const open = [folder]
  while (open.length > 0 && total <= budget) {
    const parent = open.pop()!
    for (const entry of await list(parent)) {
      const target = path.join(parent, entry.name)
      if (entry.isSymbolicLink()) continue
      if (!entry.isDirectory()) total += (await lstat(target).catch(() => undefined))?.size ?? 0
      else if (!SKIP_DIR_NAMES.includes(entry.name)) open.push(target)
    }
  }
  return total
}

async function judge(scan: StrayScan, dir: string): Promise<StraySkillCandidate | undefined> {
  const freshness = await skillDirFreshness(dir)
  if (!freshness || freshness < scan.since) return undefined
  const identity = await readSkillMdIdentity(dir)
  const slug = resolveStraySlug(identity, path.basename(dir))
  if (!slug || isReservedSlugName(slug)) return undefined
  const removedAt = scan.getRemovedAt(slug)
  if (removedAt && (scan.isProtectedSlug(slug) || freshness <= removedAt)) return undefined
  const bytes = await measureBytes(dir, MAX_SKILL_BYTES)
  if (bytes > MAX_SKILL_BYTES) {
    hostLog.info(`[Skills] 跳过 ${dir}：体积超过上限（>${MAX_SKILL_BYTES} 字节）`)
    return undefined
  }
  const { name } = identity
  const relativeDir = path.relative(scan.workspaceDir, dir)
  return { slug, ...(name && { name }), dir, relativeDir, bytes }
}

/** Skills that an agent has written into its workspace; what is installed already is found too. */
export async function scanWorkspace(scan: StrayScan): Promise<StraySkillCandidate[]> {
  const found: StraySkillCandidate[] = []
  async function walk(folder: string, level: number): Promise<void> {
    for (const entry of await list(folder)) {
      if (found.length >= MAX_CANDIDATES) return
      const { name } = entry
      if (!entry.isDirectory() || name.startsWith('.') || SKIP_DIR_NAMES.includes(name)) continue
      const dir = path.join(folder, name)
      if (await hasWrittenSkillMd(dir)) {
        const candidate = await judge(scan, dir)
        if (candidate) found.push(candidate)
      } else if (level < MAX_DEPTH) await walk(dir, level + 1)
    }
  }
  await walk(scan.workspaceDir, 0)
  return found
}
