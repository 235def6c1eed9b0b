/*
 * Picks the records out of a list and the numbers out of a record; anything else gives an empty
 * result.
 */
import { isRecord } from '../../../../src/shared/isRecord'

export type Fields = Record<string, unknown>

export const recordsIn = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter(isRecord) : []

export const numbersIn = (value: unknown): Fields =>
  Object.fromEntries(
    Object.entries(isRecord(value) ? value : {}).filter(([, one]) => typeof one === 'number'),
  )
