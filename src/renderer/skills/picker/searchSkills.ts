/*
 * Filters skills by a search text and returns a new array, in which pinned and other skills each
 * keep their order.
 */
import type { LocalSkillInfo } from '../../../shared/hostServices'

/** Those that fit the words, the pinned ones first. */
export function searchSkills(skills: LocalSkillInfo[], search: string): LocalSkillInfo[] {
  // Searched as one piece, so 'a b' needs exactly that sequence.
  const words = search.trim().toLowerCase()
  const fits = ({ name_cn, skill_name, description }: LocalSkillInfo) =>
    [name_cn, skill_name, description].some((text) => text?.toLowerCase().includes(words))
  return skills
    .filter(fits)
    .toSorted((a, b) => Number(b.pinned === true) - Number(a.pinned === true))
}
