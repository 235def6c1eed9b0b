import { isRecord } from '../../../../shared/isRecord'

/** One request to the runtime, whose answers are read with care: they may be of another version. */
export type SettingsCall = (method: string, args: object) => Promise<unknown>

export type Fields = Record<string, unknown>

/** A list comes as such, or under its name. */
export function recordsIn(reply: unknown, name: string): Fields[] {
  const list = isRecord(reply) ? reply[name] : reply
  return Array.isArray(list) ? list.filter(isRecord) : []
}

export const textIn = (value: unknown): string | undefined =>
  typeof value === 'string' && value ? value : undefined
