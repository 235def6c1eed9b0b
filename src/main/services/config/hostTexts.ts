import { HOST_TEXTS } from './hostTextTable'
import type { HostLocale } from '../../../shared/hostServices'

/** The host's text for a key; a placeholder without a value stays as written. */
export function tMain(
  locale: HostLocale,
  key: string,
  values: Record<string, string | number> = {},
): string {
  const text = HOST_TEXTS[key]?.[locale] ?? HOST_TEXTS[key]?.['zh-CN'] ?? key
  return text.replace(/\{(\w+)\}/g, (whole, name: string) => String(values[name] ?? whole))
}
