import path from 'node:path'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { splitFrontMatter } from '../store/frontMatter'

const MAX_SLUG_LENGTH = 64

export interface SourceIdentity {
  slug: string
  nameCn?: string
}

/** One word, perhaps in quotes, and nothing else on the line. */
const wordOf = (block: string, key: string) =>
  new RegExp(`^${key}:[ \\t]*["']?([A-Za-z0-9_-]+)["']?[ \\t]*\\r?$`, 'm').exec(block)?.[1]

const slugFrom = (name: string): string =>
  name
    .replace(/\.zip$/i, '')
    .replace(/[^A-Za-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, MAX_SLUG_LENGTH)

/** What a skill calls itself, or else a slug made of its file's name; nothing when neither is one. */
export function identifySource(
  skillMd: string,
  source: string,
  fallbackName?: string,
): SourceIdentity | undefined {
  const block = splitFrontMatter(skillMd)?.block ?? ''
  const own = wordOf(block, 'slug') ?? wordOf(block, 'name')
  const nameCn = /^name_cn:[ \t]*["']?([^"'\r\n]+)/m.exec(block)?.[1]?.trim()
  const isNamed = isValidSkillSlugName(own)
  const slug = (isNamed ? own : slugFrom(fallbackName || path.basename(source))).toLowerCase()
  if (!isValidSkillSlugName(slug)) return undefined
  return { slug, ...(isNamed && nameCn && { nameCn }) }
}
