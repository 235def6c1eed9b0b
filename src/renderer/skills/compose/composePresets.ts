import { SKILL_CREATOR_SLUG } from '../../../shared/skills'
import type { PendingCompose, SkillReference } from '../../composer'

// The user's own words belong between the brackets, so the caret goes there.
const FIND_SKILL_TEMPLATE = '请帮我从 RizezEvi 技能市场查找并自动安装能「……」的skill'
const CREATE_SKILL_TEMPLATE = '请帮我创建一个可以实现「.......」的skill'

const caretInsidePlaceholder = (template: string): number => template.indexOf('「') + 1

export const buildFindSkillCompose = (): PendingCompose => ({
  prompt: FIND_SKILL_TEMPLATE,
  caretOffset: caretInsidePlaceholder(FIND_SKILL_TEMPLATE),
  systemHint: 'rizezevi-find',
})

export const buildCreateSkillCompose = (): PendingCompose => ({
  prompt: CREATE_SKILL_TEMPLATE,
  caretOffset: caretInsidePlaceholder(CREATE_SKILL_TEMPLATE),
  skillSlug: SKILL_CREATOR_SLUG,
})

export function buildEditSkillCompose({ slug, name }: SkillReference): PendingCompose {
  const prompt = `请帮我编辑 [[skill:${slug}]] 这个 skill`
  return {
    prompt,
    caretOffset: prompt.length,
    skillSlug: SKILL_CREATOR_SLUG,
    mentionSkills: [{ slug, name }],
  }
}
