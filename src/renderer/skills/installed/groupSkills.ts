import type { LocalSkillInfo } from '../../../shared/hostServices'
import { findSkillBySlug, isDefaultHiddenSkill } from '../../../shared/skills'

/** An official skill that the user changed is the user's own. */
const isMarketSkill = ({ skill_name, user_modified }: LocalSkillInfo): boolean =>
  !user_modified && findSkillBySlug(skill_name) !== undefined

const byName = new Intl.Collator('zh-CN', { numeric: true })

/** Pinned ones first, then the newest. */
const compare = (a: LocalSkillInfo, b: LocalSkillInfo): number =>
  Number(b.pinned === true) - Number(a.pinned === true) ||
  (b.installed_at ?? 0) - (a.installed_at ?? 0) ||
  byName.compare(a.name_cn, b.name_cn)

/** What the user made or brought, and what comes from the market. */
export function groupSkills(infos: LocalSkillInfo[]) {
  const shown = infos.filter(({ skill_name }) => !isDefaultHiddenSkill(skill_name)).sort(compare)
  return {
    user: shown.filter((info) => !isMarketSkill(info)),
    market: shown.filter(isMarketSkill),
  }
}
