const SUPPORTED_LOCALES = ['zh-CN', 'en-US'] as const

export type Locale = (typeof SUPPORTED_LOCALES)[number]

export const DEFAULT_LOCALE: Locale = 'zh-CN'

export const isSupportedLocale = (value: unknown): value is Locale =>
  SUPPORTED_LOCALES.includes(value as Locale)
