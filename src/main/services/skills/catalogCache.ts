import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { isValidSkillSlugName } from '../../../shared/skills'

const MAX_CACHED_SLUGS = 200
const SKILL_CATALOG_CACHE_FILE = 'skill-catalog-cache.json'

const resolveSkillCatalogCachePath = (home: string): string =>
  path.join(home, SKILL_CATALOG_CACHE_FILE)

/** Each slug once; the agent looks for skills under these names, so anything else is dropped. */
function normalizeCachedSlugs(raw: unknown): string[] {
  const texts = (Array.isArray(raw) ? raw : []).map((slug: unknown) =>
    typeof slug === 'string' ? slug.trim() : '',
  )
  return [...new Set(texts.filter(isValidSkillSlugName))].slice(0, MAX_CACHED_SLUGS)
}

/** The skills that the market had when the page last saw it. */
export function readCachedSlugs(home: string): string[] {
  try {
    const text = readFileSync(resolveSkillCatalogCachePath(home), 'utf8')
    return normalizeCachedSlugs((JSON.parse(text) as { slugs?: unknown }).slugs)
  } catch {
    return []
  }
}

/** Answers how many were kept. */
export function writeCachedSlugs(home: string, raw: unknown): number {
  const slugs = normalizeCachedSlugs(raw)
  writeWhole(resolveSkillCatalogCachePath(home), JSON.stringify({ slugs }, null, 2))
  return slugs.length
}
