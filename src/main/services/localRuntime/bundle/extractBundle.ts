/*
 * Turns the runtime's zip into a folder under the user data that is named after the bundle's
 * identity, so a later start finds it finished and skips the work. ensureRuntimeExtracted looks
 * for a complete folder, takes the lock, looks again and then hands over to extract, which unpacks
 * into a partial folder, marks it and renames it into place. A process that doesn't get the lock
 * polls for the other one's result instead. Failures while reading or unpacking come back as an
 * Extraction with an empty root, not as a rejection.
 */
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { messageOf } from '../../../../shared/messageOf'
import { folderNameOf, isComplete, markComplete, readBundleIdentity } from './bundleIdentity'
import type { BundleIdentity } from './bundleIdentity'
import { takeExtractLock } from './extractLock'
import { unpackWith7za } from './unpackWith7za'
import { unpackZip } from './unpackZip'

const PARTIAL_PREFIX = '.partial-'
const PEER_LIMIT_MS = 6 * 60_000
const PEER_INTERVAL_MS = 1_000

/** A total of 0 while another process unpacks. */
export interface ExtractProgress {
  done: number
  total: number
}

interface ExtractOptions {
  zipPath: string
  userDataPath: string
  /** Empty to unpack in this process. */
  sevenZipPath: string
  onProgress?: (progress: ExtractProgress) => void
}

export interface Extraction {
  /** Empty after a failure. */
  root: string
  extracted: boolean
  error?: string
}

const extractionBase = (userDataPath: string) => path.join(userDataPath, 'zuv-runtime')

const failed = (error: string): Extraction => ({ root: '', extracted: false, error })

async function extract(
  base: string,
  identity: BundleIdentity,
  { zipPath, sevenZipPath, onProgress }: ExtractOptions,
): Promise<void> {
  const name = folderNameOf(identity)
  const staging = path.join(base, PARTIAL_PREFIX + name)
  // Half-done folders of other bundles go. The one with this bundle's name stays, and the
  // unpacking writes over its files.
  for (const left of readdirSync(base))
    if (left.startsWith(PARTIAL_PREFIX) && left !== path.basename(staging))
      rmSync(path.join(base, left), { recursive: true, force: true })
  mkdirSync(staging, { recursive: true })

  const total = identity.fileCount
  const tell = (done: number) => onProgress?.({ done, total })
  tell(0)
  const has7za = sevenZipPath && existsSync(sevenZipPath)
  const unpack = has7za ? unpackWith7za(sevenZipPath, total) : unpackZip
  const count = await unpack(zipPath, staging, tell)
  // Marked before the rename, so the folder appears under its final name with the mark already in
  // it.
  markComplete(staging, identity, count)
  // A folder of that name can still be here if it was incomplete, and a rename onto a folder with
  // content fails.
  rmSync(path.join(base, name), { recursive: true, force: true })
  renameSync(staging, path.join(base, name))
  tell(count)
}

async function waitForPeer(isDone: () => boolean): Promise<boolean> {
  const deadline = Date.now() + PEER_LIMIT_MS
  while (!isDone() && Date.now() < deadline) await wait(PEER_INTERVAL_MS)
  // Asked once more, since the other process may have finished during the last pause before the
  // deadline.
  return isDone()
}

/** Unpacks a runtime unless that has been done; a run that was broken off is done again. */
export async function ensureRuntimeExtracted(options: ExtractOptions): Promise<Extraction> {
  const { zipPath, userDataPath, onProgress } = options
  if (!existsSync(zipPath)) return failed('运行时压缩包不存在（旧包或非 Windows 包）')
  try {
    const identity = await readBundleIdentity(zipPath)
    const base = extractionBase(userDataPath)
    const root = path.join(base, folderNameOf(identity))
    const isDone = () => isComplete(root, identity)
    if (isDone()) return { root, extracted: false }

    mkdirSync(base, { recursive: true })
    const release = takeExtractLock(base)
    if (!release) {
      onProgress?.({ done: 0, total: 0 })
      if (await waitForPeer(isDone)) return { root, extracted: false }
      return failed('另一个客户端实例正在准备运行环境，请稍后重试')
    }
    try {
      // Another process may have finished between the first look and the lock.
      if (isDone()) return { root, extracted: false }
      await extract(base, identity, options)
      return { root, extracted: true }
    } finally {
      release()
    }
  } catch (error) {
    return failed(`运行时解压失败：${messageOf(error)}`)
  }
}

/** Removes the runtimes of earlier versions, and answers how many there were. */
export function cleanupStaleExtracted(userDataPath: string, keepDirName: string): number {
  const base = extractionBase(userDataPath)
  // No entry has an empty name, so without this check an empty keepDirName would match nothing and
  // every folder would be removed.
  if (!keepDirName || !existsSync(base)) return 0
  const stale = readdirSync(base, { withFileTypes: true }).filter(
    (entry) => entry.isDirectory() && entry.name !== keepDirName,
  )
  let count = 0
  for (const { name } of stale)
    try {
      // Without force, a folder that has vanished in the meantime throws as well and isn't
      // counted.
      rmSync(path.join(base, name), { recursive: true })
      count++
    } catch {
      // Something still uses it; a later start tries again.
    }
  return count
}
