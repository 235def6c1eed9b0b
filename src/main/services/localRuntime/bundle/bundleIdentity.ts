import { readFileSync } from 'node:fs'
import path from 'node:path'
import { text } from 'node:stream/consumers'
import { writeWhole } from '../../../../files/writeWhole'
import { RUNTIME_MANIFEST_FILENAME } from '../home/runtimeManifest'
import type { RuntimeManifest } from '../home/runtimeManifest'
import { bundleFiles } from './bundleFiles'

const COMPLETION_MARKER = '.extract-ok'

/** Tells one packed runtime from every other. */
export interface BundleIdentity {
  version: string
  entryHash: string
  fileCount: number
}

export const folderNameOf = ({ version, entryHash }: BundleIdentity) =>
  `${version}-${entryHash.slice(0, 12)}`

export async function readBundleIdentity(zipPath: string): Promise<BundleIdentity> {
  for await (const { name, read } of bundleFiles(zipPath)) {
    if (name !== RUNTIME_MANIFEST_FILENAME) continue
    const {
      version,
      entryHash,
      fileCount = 0,
    }: RuntimeManifest = JSON.parse(await text(await read()))
    if (!version || !entryHash) throw new Error('运行时清单缺少 version / entryHash')
    return { version, entryHash, fileCount: Math.max(0, fileCount) }
  }
  throw new Error(`运行时压缩包内缺少 ${RUNTIME_MANIFEST_FILENAME}`)
}

/** Whether a folder holds the whole bundle. */
export function isComplete(folder: string, { version, entryHash }: BundleIdentity): boolean {
  try {
    const marker = JSON.parse(readFileSync(path.join(folder, COMPLETION_MARKER), 'utf8'))
    return marker.version === version && marker.entryHash === entryHash
  } catch {
    return false
  }
}

/** Only once everything else is there. */
export function markComplete(folder: string, identity: BundleIdentity, files: number): void {
  const marker = { ...identity, files, finishedAt: new Date().toISOString() }
  writeWhole(path.join(folder, COMPLETION_MARKER), `${JSON.stringify(marker, null, 2)}\n`)
}
