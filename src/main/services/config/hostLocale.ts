import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import type { HostLocale } from '../../../shared/hostServices'
import { getShell } from '../../../shell'

const DEFAULT_LOCALE: HostLocale = 'zh-CN'

let locale: HostLocale | undefined

const file = () => path.join(getShell().paths.userData, 'app-locale.json')

const normalizeLocale = (value: unknown): HostLocale =>
  typeof value === 'string' && value.toLowerCase().startsWith('en') ? 'en-US' : DEFAULT_LOCALE

function readLocale(): HostLocale {
  let stored: { locale?: unknown } | null
  try {
    stored = JSON.parse(readFileSync(file(), 'utf8'))
  } catch {
    return normalizeLocale(process.env.LANG || process.env.LC_ALL)
  }
  return normalizeLocale(stored?.locale)
}

export const getMainLocale = () => (locale ??= readLocale())

export function setMainLocale(value: unknown): HostLocale {
  locale = normalizeLocale(value)
  try {
    writeWhole(file(), JSON.stringify({ locale }))
  } catch {
    // Holds for this run all the same.
  }
  return locale
}
