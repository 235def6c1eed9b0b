export interface SkillChoice {
  slug: string
  name: string
  desc?: string
  /** The backend's name of the category. */
  category?: string
  icon?: string
}

export interface SkillGroup {
  category: string
  skills: SkillChoice[]
}

const FIRST = '知识库'
const OTHER = '其他'

/** The skills that match, by category in the order of their first skill; knowledge bases come first. */
export function groupSkills(skills: SkillChoice[], search = ''): SkillGroup[] {
  const wanted = search.trim().toLowerCase()
  const groups = new Map<string, SkillChoice[]>()
  for (const skill of skills) {
    if (!`${skill.name}\n${skill.desc ?? ''}`.toLowerCase().includes(wanted)) continue
    const category = skill.category || OTHER
    groups.set(category, [...(groups.get(category) ?? []), skill])
  }
  return [...groups]
    .map(([category, found]) => ({ category, skills: found }))
    .sort((one, other) => Number(other.category === FIRST) - Number(one.category === FIRST))
}
