import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { isRecord } from '../../../../shared/isRecord'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { getSkillServiceConfig } from '../config'
import { hasSkillMd, SKILL_META_FILE, skillFolder, statsOf } from './paths'

/** The host's record of a skill; times are milliseconds. Agents and users write it too. */
export interface SkillMeta {
  enabled?: boolean
  /** Of earlier versions, and only valid beside a tombstone. */
  userRemoved?: boolean
  slug?: string
  name?: string
  description?: string
  version?: string
  icon?: string
  category?: string
  source?: string
  package_url?: string
  installed_at?: number
  pinned?: boolean
  cloud_synced_at?: number
  cloud_seen_at?: number
  cloud_removed_at?: number
  origin_skill_md_sha?: string
  origin_name?: string
  imported_from?: string
  /** "user" makes an official skill count as the user's own. */
  group_override?: string
}

const TEXTS = ['name', 'description', 'version', 'icon', 'category', 'package_url'] as const

type SkillMetaFields = Pick<
  SkillMeta,
  (typeof TEXTS)[number] | 'enabled' | 'source' | 'installed_at'
> & { slug: string }

function inferSourceFromPackageUrl(address?: string): 'rizezevi' | 'url' | undefined {
  if (!address || !URL.canParse(address)) return undefined
  return getSkillServiceConfig().marketHosts.includes(new URL(address).hostname)
    ? 'rizezevi'
    : 'url'
}

/** Whoever else writes the record may put anything where a text belongs. */
const isSound = ([key, value]: [string, unknown]): boolean =>
  typeof value === 'string' || !['slug', 'source', ...TEXTS].includes(key)

/** Nothing for a file that is missing, damaged or holds something else. */
export function readMetaFile(folder: string): SkillMeta | null {
  try {
    const value: unknown = JSON.parse(readFileSync(path.join(folder, SKILL_META_FILE), 'utf8'))
    return isRecord(value) ? Object.fromEntries(Object.entries(value).filter(isSound)) : null
  } catch {
    return null
  }
}

const cache = new Map<string, { mtimeMs: number; meta: SkillMeta | null }>()

/** After a write: two of them may fall into one moment of the disk's clock. */
export const invalidateSkillMetaCache = (slug: string): void => void cache.delete(slug)

/** The record of a skill in the store. */
export function readSkillMetaRaw(slug: string): SkillMeta | null {
  const folder = skillFolder(slug)
  const stats = statsOf(path.join(folder, SKILL_META_FILE))
  if (!stats) {
    cache.delete(slug)
    return null
  }
  const known = cache.get(slug)
  if (known?.mtimeMs === stats.mtimeMs) return known.meta
  const meta = readMetaFile(folder)
  cache.set(slug, { mtimeMs: stats.mtimeMs, meta })
  return meta
}

/** Whole, so that a kill leaves the old record or the new one. */
const write = (folder: string, meta: SkillMeta) =>
  writeWhole(path.join(folder, SKILL_META_FILE), JSON.stringify(meta, null, 2))

function merge(stored: SkillMeta, fields: SkillMetaFields): SkillMeta {
  const source =
    fields.source ||
    stored.source ||
    inferSourceFromPackageUrl(fields.package_url) ||
    inferSourceFromPackageUrl(stored.package_url)
  const installedAt = Number(stored.installed_at) > 0 ? stored.installed_at : fields.installed_at
  const merged: SkillMeta = {
    ...stored,
    enabled: fields.enabled ?? stored.enabled ?? true,
    slug: stored.slug || fields.slug,
    ...(source && { source }),
    installed_at: installedAt ?? Date.now(),
  }
  for (const key of TEXTS) if (fields[key]) merged[key] = fields[key]
  return merged
}

/** What isn't given, or is empty, keeps its stored value. False when it can't be written. */
export function writeSkillMeta(folder: string, fields: SkillMetaFields): boolean {
  try {
    write(folder, merge(readMetaFile(folder) ?? {}, fields))
    invalidateSkillMetaCache(fields.slug)
    return true
  } catch (error) {
    hostLog.error(`[Skill] writeSkillMeta 失败 ${fields.slug}:`, (error as Error).message)
    return false
  }
}

/** Never makes a folder: it would look like a skill. */
export function patchMetaFile(folder: string, patch: SkillMeta): boolean {
  if (!existsSync(folder)) return false
  const given = Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined))
  try {
    write(folder, { ...readMetaFile(folder), ...given })
    return true
  } catch {
    return false
  }
}

export function patchSkillMeta(slug: string, patch: SkillMeta): boolean {
  const isWritten = patchMetaFile(skillFolder(slug), patch)
  invalidateSkillMetaCache(slug)
  return isWritten
}

/** Whether a skill is installed already; what it is worth to lists doesn't matter here. */
export function inspectLocalSkill(slug: string) {
  if (!isValidSkillSlugName(slug))
    return { installed: false, hasSkillMd: false, userRemoved: false }
  const folder = skillFolder(slug)
  const isThere = hasSkillMd(folder)
  const userRemoved = readMetaFile(folder)?.userRemoved === true
  return { installed: isThere && !userRemoved, hasSkillMd: isThere, userRemoved }
}
