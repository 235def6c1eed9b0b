/*
 * Gives a skill its picture by a hash of its seed, and its colour by its category.
 */
import { SKILL_CATEGORIES } from '../../../shared/skills'
import blue from './skill-icon-blue.svg'
import green from './skill-icon-green.svg'
import orange from './skill-icon-orange.svg'
import purple from './skill-icon-purple.svg'

const SKILL_ICON_ASSETS = [blue, orange, purple, green] as const
const SKILL_ICON_FALLBACK_COLOR = '#6C5CE7'

/** Always the same picture for the same slug. */
export function resolveSkillIconAsset(seed: string): string {
  // The remainder keeps the sum a small, exact integer. For 'ab' it is 97 * 31 + 98 = 3105, and
  // 3105 % 4 = 1 picks orange.
  const hash = [...seed].reduce((sum, char) => (sum * 31 + char.charCodeAt(0)) % 100_000, 0)
  return SKILL_ICON_ASSETS[hash % SKILL_ICON_ASSETS.length]!
}

export function resolveSkillIconColor(category = ''): string {
  const known = SKILL_CATEGORIES.find(({ id }) => id === category && id !== 'all')
  return known?.color ?? SKILL_ICON_FALLBACK_COLOR
}
