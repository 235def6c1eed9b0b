/*
 * Finds the manifest of a package and gives the other modules a way to read its unchecked values.
 * Reading a file doesn't throw: whatever goes wrong becomes undefined, and the search simply moves
 * on to the next candidate. `textOf` and `recordOf` turn a value of the wrong type into an empty
 * one, so lookups can be chained without checks.
 */
import { readdir } from 'node:fs/promises'
import path from 'node:path'
import { isRecord } from '../../../../shared/isRecord'
import { readBeginning } from './readBeginning'

const MANIFEST_CANDIDATES = ['.spindrel-plugin', '.harnwick-plugin', '.claude-plugin'].map(
  (folder) => path.join(folder, 'plugin.json'),
)
const PLUGIN_SETTINGS_FILE = 'settings.json'

/** Written by others: every field may be anything. */
export type PluginManifest = Record<string, unknown>

export async function readJsonRecord(file: string): Promise<Record<string, unknown> | undefined> {
  try {
    // An unreadable file arrives as empty text, which `JSON.parse` rejects, and so ends up as
    // undefined like broken JSON.
    const value: unknown = JSON.parse(await readBeginning(file))
    return isRecord(value) ? value : undefined
  } catch {
    return undefined
  }
}

async function tryReadManifest(folder: string): Promise<PluginManifest | undefined> {
  // The order decides where a package has several manifests; one that doesn't parse to a record is
  // passed over as if it weren't there.
  for (const candidate of MANIFEST_CANDIDATES) {
    const manifest = await readJsonRecord(path.join(folder, candidate))
    if (manifest) return manifest
  }
  return undefined
}

/** In the package's folder, or in one of those directly below it. */
export async function findManifest(
  root: string,
): Promise<{ manifest: PluginManifest; baseDir: string } | undefined> {
  const entries = await readdir(root, { withFileTypes: true }).catch(() => [])
  const below = entries.filter((entry) => entry.isDirectory()).map(({ name }) => name)
  // The package's own folder goes first. Those below are sorted, so that the choice doesn't hang
  // on the order in which the file system lists them.
  for (const name of ['.', ...below.toSorted()]) {
    const baseDir = path.join(root, name)
    const manifest = await tryReadManifest(baseDir)
    if (manifest) return { manifest, baseDir }
  }
  return undefined
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')
export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** The agent that the package's own settings put first. */
export async function readSettingsAgent(root: string, manifest: PluginManifest): Promise<string> {
  const settings = await readJsonRecord(path.join(root, PLUGIN_SETTINGS_FILE))
  // `settings.json` has precedence; a blank or non-text `agent` there falls through to the
  // manifest's `settings`.
  return textOf(settings?.agent) || textOf(recordOf(manifest.settings).agent)
}
