import { readFileSync } from 'node:fs'
import path from 'node:path'

const BUNDLE_SUB_SKILL_DIR = 'skill'
/** The runtime looks into each of them. */
const MAX_SKILL_ROOT_CANDIDATES = 200
const MAX_CACHED_SLUGS = 200
const SKILL_CATALOG_CACHE_FILE = 'skill-catalog-cache.json'

/** A slug names a folder, so it must not lead anywhere else. */
const isPlainName = (slug: string) =>
  slug !== '' && slug !== '.' && slug !== '..' && !/[/\\:\0]/.test(slug)

const plainNames = (slugs: unknown): string[] => {
  const names = (Array.isArray(slugs) ? slugs : [])
    .filter((slug): slug is string => typeof slug === 'string')
    .map((slug) => slug.trim())
  return [...new Set(names)].filter(isPlainName)
}

export const normalizeCachedSlugs = (raw: unknown): string[] =>
  plainNames(raw).slice(0, MAX_CACHED_SLUGS)

/** The slugs that the backend's catalogue had when it was last read. */
export function readCachedSlugs(home: string): string[] {
  try {
    const text = readFileSync(path.join(home, SKILL_CATALOG_CACHE_FILE), 'utf8')
    return normalizeCachedSlugs((JSON.parse(text) as { slugs?: unknown }).slugs)
  } catch {
    return []
  }
}

/** Folders of skills that come inside others. */
export function mergeSkillRootCandidates(
  catalogSlugs: string[],
  cachedSlugs: string[],
  skillsDir: string,
): string[] {
  const root = skillsDir.replace(/[/\\]+$/, '')
  return plainNames([...catalogSlugs, ...cachedSlugs])
    .slice(0, MAX_SKILL_ROOT_CANDIDATES)
    .map((slug) => `${root}/${slug}/${BUNDLE_SUB_SKILL_DIR}`)
}
