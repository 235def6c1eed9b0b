import type { LocalSkillInfo } from '../../../shared/hostServices'
import { i18n, t } from '../../i18n'
import { DEFAULT_LOCALE } from '../../i18n/locales'

/** Official skills describe themselves in Chinese, and are known to the page in its other language too. */
export function describeInPageLanguage(info: LocalSkillInfo): LocalSkillInfo {
  const { skill_name: slug, user_modified } = info
  const isForeign = i18n.global.locale.value !== DEFAULT_LOCALE
  const texts = `skills.items.${slug}`
  if (!isForeign || user_modified || !i18n.global.te(`${texts}.name`)) return info
  return { ...info, name_cn: t(`${texts}.name`), description: t(`${texts}.description`) }
}
