export interface SkillCategory {
  id: string
  label: string
  color: string
}

/** "all" only serves as the filter that keeps every skill. */
export const SKILL_CATEGORIES: readonly Readonly<SkillCategory>[] = [
  { id: 'all', label: '全部', color: '#8A94A1' },
  { id: 'crv-design-academy', label: 'CRV设计学院', color: '#4F46E5' },
  { id: 'crv-skill-contest', label: 'CRV Skill创新应用大赛', color: '#8B5CF6' },
]

/** The page names them in the language that it shows. */
export const getSkillCategories = (labelOf: (id: string) => string): SkillCategory[] =>
  SKILL_CATEGORIES.map(({ id, color }) => ({ id, label: labelOf(id), color }))

export function getSkillCategoryColor(id: string): string {
  const category = SKILL_CATEGORIES.find((one) => one.id === id) ?? SKILL_CATEGORIES[0]!
  return category.color
}
