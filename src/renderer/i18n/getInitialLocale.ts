import { readStoredSettings } from '../classic/storage/storedSettings'
import { DEFAULT_LOCALE, isSupportedLocale } from './locales'
import type { Locale } from './locales'

/** What the user chose last, else what the browser speaks. */
export function getInitialLocale(): Locale {
  const { language } = readStoredSettings()
  if (isSupportedLocale(language)) return language
  return globalThis.navigator?.language?.toLowerCase().startsWith('en') ? 'en-US' : DEFAULT_LOCALE
}
