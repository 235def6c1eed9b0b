import type { LocalSkillInfo } from '../../../shared/hostServices'
import { findSkillBySlug } from '../../../shared/skills'
import { i18n, t } from '../../i18n'
import { DEFAULT_LOCALE } from '../../i18n/locales'

/** Official skills describe themselves in Chinese, and are known to the page in its other language too. */
export function describeInPageLanguage(info: LocalSkillInfo): LocalSkillInfo {
  const { skill_name: slug, user_modified } = info
  const isForeign = i18n.global.locale.value !== DEFAULT_LOCALE
  if (!isForeign || user_modified || !findSkillBySlug(slug)) return info
  const text = (part: string) => t(`skills.items.${slug}.${part}`)
  return { ...info, name_cn: text('name'), description: text('description') }
}
