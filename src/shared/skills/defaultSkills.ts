import type { SkillCatalogItem } from './catalog'

/** Writes new skills and edits old ones. */
export const SKILL_CREATOR_SLUG = 'skill-creator'

/** Everybody has them, so lists of installed skills leave them out. */
const DEFAULT_HIDDEN_SKILL_SLUGS: readonly string[] = [
  SKILL_CREATOR_SLUG,
  'crv-research-canvas',
  'skelder-skill-scanner',
  'clawhub-skill-vetter',
]

export const isDefaultHiddenSkill = (slug?: string | null): boolean =>
  DEFAULT_HIDDEN_SKILL_SLUGS.includes(slug?.trim() ?? '')

/** Not in the catalogue: it is offered where skills are made, never in lists. */
export const getSkillCreatorSkill = (): SkillCatalogItem => ({
  slug: SKILL_CREATOR_SLUG,
  name: SKILL_CREATOR_SLUG,
  category: 'crv-design-academy',
  description: '描述你想要的技能，助手会生成 SKILL.md 并安装到本机技能目录。',
})
