import type { ExpertChatConfig } from './skillItem'

const PERSONA_CATEGORY = 'expert-persona'

/** The skills that make an expert who they are; the model may leave the others alone. */
export function deriveExpertEnforcedSkills(config?: ExpertChatConfig | null): string[] {
  const skills = Array.isArray(config?.skills) ? config.skills : []
  const slugs = skills
    .filter(({ category }) => category === PERSONA_CATEGORY)
    .map(({ skill_slug: slug }) => slug)
  return [...new Set(slugs.filter(Boolean))]
}
