/*
 * Reads a skill folder's old install manifest; a missing file, broken JSON or JSON that is no
 * record gives an empty object, so callers read fields without checking first.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { isRecord } from '../../../../shared/isRecord'
import { SKILL_INSTALL_MANIFEST_FILE } from './paths'

/**
 * Nothing checks the fields' types.
 */
interface LegacyManifest {
  version?: string
  package_url?: string
  installed_at?: number
}

/** Of earlier versions; empty when there is none. */
export function readLegacyManifest(folder: string): LegacyManifest {
  try {
    const file = path.join(folder, SKILL_INSTALL_MANIFEST_FILE)
    const value: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return isRecord(value) ? value : {}
  } catch {
    return {}
  }
}
