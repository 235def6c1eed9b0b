/*
 * Holds the instruction on which language to answer in; every locale but 'zh-CN' gets the English
 * one.
 */
import type { Locale } from '../../i18n/locales'

/**
 * The beginnings of these texts are listed in hiddenMarkers.ts and must change together with it.
 */
export const LANGUAGE_INSTRUCTION: Record<Locale, string> = {
  'zh-CN': '当前处于中文环境，使用简体中文回答 (Speak in Chinese).',
  'en-US': [
    'Your output language MUST be English by default.',
    'If the user message is written in Chinese, respond in Chinese instead.',
    'IMPORTANT: Base your language decision solely on the natural language of the user message, not on technical content like code, paths, or logs.',
  ].join('\n'),
}

export const resolveResponseLanguage = (locale: string): string =>
  LANGUAGE_INSTRUCTION[locale === 'zh-CN' ? 'zh-CN' : 'en-US']
