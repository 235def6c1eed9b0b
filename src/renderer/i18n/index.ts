import { createI18n } from 'vue-i18n'
import { enUS } from './catalogues/en-US'
import { zhCN } from './catalogues/zh-CN'
import { getInitialLocale } from './getInitialLocale'
import { DEFAULT_LOCALE } from './locales'
import type { Locale } from './locales'

interface Catalogue {
  [segment: string]: string | Catalogue
}

const messages: Record<Locale, Catalogue> = { 'zh-CN': zhCN, 'en-US': enUS }

/** Its global locale is the page's one interface language; only the settings store changes it. */
export const i18n = createI18n<false>({
  legacy: false,
  locale: getInitialLocale(),
  fallbackLocale: DEFAULT_LOCALE,
  messages,
})

/** For code that is no component. A count chooses between the forms of a plural. */
export function t(key: string, values?: Record<string, unknown>, count?: number): string {
  const { t: translate } = i18n.global
  if (count !== undefined) return translate(key, values ?? {}, count)
  return values ? translate(key, values) : translate(key)
}

declare global {
  interface Window {
    /** For page code that can't import this module. */
    __qfTranslate?: typeof t
  }
}

if (typeof window !== 'undefined') {
  window.__qfTranslate = t
  document.documentElement.lang = i18n.global.locale.value
}
