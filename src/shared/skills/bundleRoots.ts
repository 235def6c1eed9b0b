import { SKILL_CATALOG } from './catalog'
import { isValidSkillSlugName } from './slugs'

/** Where a bundle keeps the skills that come with its main one. */
export const BUNDLE_SUB_SKILL_DIR = 'skill'
/** The agent runtime looks into each of them. */
const MAX_SKILL_ROOT_CANDIDATES = 200

/**
 * Folders in which skills may come inside others, whether they exist yet or not. The agent follows what
 * it finds there, so a name that is no slug never becomes one.
 */
export function mergeSkillRootCandidates(
  localSlugs: readonly unknown[],
  remoteSlugs: readonly unknown[],
  skillsDir: string,
): string[] {
  const root = skillsDir.replace(/[/\\]+$/, '')
  const slugs = [...localSlugs, ...remoteSlugs]
    .map((slug) => (typeof slug === 'string' ? slug.trim() : ''))
    .filter(isValidSkillSlugName)
  return [...new Set(slugs)]
    .slice(0, MAX_SKILL_ROOT_CANDIDATES)
    .map((slug) => `${root}/${slug}/${BUNDLE_SUB_SKILL_DIR}`)
}

export const getBundleSubSkillRootCandidates = (skillsDir: string): string[] =>
  mergeSkillRootCandidates(
    SKILL_CATALOG.map(({ slug }) => slug),
    [],
    skillsDir,
  )
