import { SKILL_HUB_GUIDE_TAG } from './skillInstallGuide'
import { SKILL_LOCK_TAG } from './skillLock'

const withoutElement = (text: string, tag: string) =>
  text.replace(new RegExp(`<${tag}>[\\s\\S]*?</${tag}>\\s*`, 'g'), '')

function withoutMention(text: string, slug: string): string {
  const rest = text.trimStart()
  return slug && rest.startsWith(`@${slug}`) ? rest.slice(slug.length + 1) : text
}

/** The user's words without the blocks and the mention by which a skill was asked for. */
export function stripSkillPromptInjection(text: string, skillSlug?: string): string {
  if (!text) return text
  const words = [SKILL_LOCK_TAG, SKILL_HUB_GUIDE_TAG].reduce(withoutElement, text)
  return withoutMention(words, skillSlug?.trim() ?? '').trimStart()
}
