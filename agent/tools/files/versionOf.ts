import { stat } from 'node:fs/promises'

/** Changes with the file; undefined for one that is missing. */
export async function versionOf(file: string): Promise<string | undefined> {
  const stats = await stat(file).catch(() => undefined)
  return stats && `${stats.size}@${stats.mtimeMs}`
}
