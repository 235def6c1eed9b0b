import { t } from '../../../i18n'

const CAPACITY = /^(\d+(?:\.\d+)?)\s*([km]?)$/i
const EXPONENTS: Record<string, number> = { k: 3, m: 6 }

/** Tokens as the user writes them: "128K" are 128,000. Nothing typed is no capacity. */
export function capacity(text: string): number | undefined {
  const typed = text.trim()
  if (!typed) return undefined
  const [, digits, unit = ''] = CAPACITY.exec(typed) ?? []
  if (!digits) throw new Error(t('settings.model.capacityInvalid'))
  // A multiplication would make 32,700.000000000004 of "32.7k".
  const tokens = Number(`${digits}e${EXPONENTS[unit.toLowerCase()] ?? 0}`)
  if (tokens === 0 || !Number.isSafeInteger(tokens))
    throw new Error(t('settings.model.capacityNotPositive'))
  return tokens
}
