/*
 * Builds the texts that wait in the composer for finding, creating or editing a skill, together
 * with the caret position and the skill or hint that goes with them.
 */
import { SKILL_CREATOR_SLUG } from '../../../shared/skills'
import type { PendingCompose } from '../../handOver/handOver'
import type { SkillReference } from '../../handOver/types'
import { t } from '../../i18n'

/** The user's own words belong between the quotes, so the caret goes there. */
function startWith(template: string): PendingCompose {
  const prompt = t(template)
  // A quote at index 5 puts the caret at 6; without a quote the search gives -1 and the caret
  // lands at 0.
  return { prompt, caretOffset: prompt.search(/[「“]/) + 1 }
}

export const buildFindSkillCompose = (): PendingCompose => ({
  ...startWith('skills.compose.find'),
  systemHint: 'rizezevi-find',
})

export const buildCreateSkillCompose = (): PendingCompose => ({
  ...startWith('skills.compose.create'),
  skillSlug: SKILL_CREATOR_SLUG,
})

export function buildEditSkillCompose({ slug, name }: SkillReference): PendingCompose {
  const prompt = t('skills.compose.edit', { skill: `[[skill:${slug}]]` })
  return {
    prompt,
    caretOffset: prompt.length,
    skillSlug: SKILL_CREATOR_SLUG,
    mentionSkills: [{ slug, name }],
  }
}
