/*
 * Joins the runtime's two provider lists, the configurable and the active ones, into one directory
 * with a single entry for each id. The replies are untyped, so `toEntry` checks the fields and
 * leaves out optional keys that are of no use, which lets `joinProviders` fill them from the other
 * list.
 */
import { isRecord } from '../../../../shared/isRecord'
import { recordsIn, textIn } from './records'
import type { Fields } from './records'

export interface ProviderDirectoryEntry {
  id: string
  name: string
  configurable: boolean
  settingsNs?: string
  /** Where in its namespace the provider is configured. */
  settingsPath?: string[]
  declared?: boolean
}

export interface ProviderDirectory {
  providers: ProviderDirectoryEntry[]
  /** What the runtime could not load. */
  failures: Array<{ id: string; name?: string; message: string }>
}

function toEntry(record: Fields, configurable: boolean): ProviderDirectoryEntry {
  // Empty when the record names neither; `joinProviders` then drops the entry.
  const id = String(record.id || record.provider || '')
  const settingsNs = textIn(record.settingsNs)
  const { settingsPath } = record
  return {
    id,
    name: textIn(record.name) ?? textIn(record.displayName) ?? id,
    configurable,
    ...(settingsNs && { settingsNs }),
    ...(configurable && Array.isArray(settingsPath) && { settingsPath: settingsPath.map(String) }),
    ...(configurable && record.declared === true && { declared: true }),
  }
}

/** The settings page writes by what the configurable list says, so that goes before the active one. */
export function joinProviders(configurable: unknown, active: unknown): ProviderDirectory {
  const entries = new Map<string, ProviderDirectoryEntry>()
  const all = [
    ...recordsIn(configurable, 'providers').map((record) => toEntry(record, true)),
    ...recordsIn(active, 'providers').map((record) => toEntry(record, false)),
  ]
  // What is in the map already is spread last and wins. A provider in both lists stays
  // configurable and keeps its name, and takes from the active one only keys it lacks, such as
  // `settingsNs`.
  for (const entry of all)
    if (entry.id) entries.set(entry.id, { ...entry, ...entries.get(entry.id) })
  // Failures come only beside the providers in an object. If the reply is a bare list, `recordsIn`
  // would take the providers themselves for failures.
  const failures = isRecord(active) ? recordsIn(active, 'failures') : []
  return {
    providers: [...entries.values()],
    failures: failures.map(({ id, name, message }) => ({
      id: String(id ?? ''),
      ...(typeof name === 'string' && { name }),
      message: String(message ?? '未知错误'),
    })),
  }
}
