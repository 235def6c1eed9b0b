import { isRecord } from '../../shared/isRecord'

// Lists of the backend are read field by field: one broken entry must not cost the others.
export type Row = Record<string, unknown>

export const toRow = (value: unknown): Row => (isRecord(value) ? value : {})
export const toRows = (list: unknown): Row[] => (Array.isArray(list) ? list.filter(isRecord) : [])

export const toText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** Some numbers are written as text. */
export function toNumber(value: unknown): number {
  const number = typeof value === 'string' ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : 0
}
