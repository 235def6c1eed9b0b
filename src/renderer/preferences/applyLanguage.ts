import { i18n } from '../i18n'
import type { Locale } from '../i18n/locales'

/** Parts of the page that are built by hand follow the document's language. */
export function applyLanguage(locale: Locale): void {
  i18n.global.locale.value = locale
  document.documentElement.lang = locale
}
