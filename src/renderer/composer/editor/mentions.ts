import type { SkillReference } from '../../handOver/types'

/** How a prepared text names a skill that is to stand in it as a chip. */
const SKILL_MENTION = /\[\[skill:([A-Za-z0-9_-]+)\]\]/g

/** The text cut at the mentions of these skills; other tokens stay text. */
export function splitAtMentions(
  text: string,
  skills: readonly SkillReference[],
): (string | SkillReference)[] {
  const pieces: (string | SkillReference)[] = []
  let end = 0
  for (const match of text.matchAll(SKILL_MENTION)) {
    const skill = skills.find(({ slug }) => slug === match[1])
    if (!skill) continue
    pieces.push(text.slice(end, match.index), skill)
    end = match.index + match[0].length
  }
  return [...pieces, text.slice(end)].filter((piece) => piece !== '')
}
