/*
 * Keeps a record of a skill's files and tells whether the folder still matches it.
 * computeSkillTreeManifest hashes the files and writeOriginManifest stores the result beside them.
 * isSkillTreeChanged compares from cheap to costly: sizes and file count, then times, and contents
 * only where a time differs.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { isRecord } from '../../../../shared/isRecord'
import { hostLog } from '../../log/hostLog'
import { SKILL_ORIGIN_FILE } from '../store/paths'
import { hashFileContent, ORIGIN_SCAN_MAX_FILES, walkSkillDir } from './skillTree'

type FileRecord = [size: number, mtime: string, sha1: string]

/** What an official skill's files were like when it was installed. */
export interface SkillOriginManifest {
  version: 1
  files: Record<string, FileRecord>
}

/** More changed content than this counts as a change, unread. */
const ORIGIN_HASH_MAX_BYTES = 32 * 1024 * 1024

export function readOriginManifest(folder: string): SkillOriginManifest | null {
  try {
    const value = JSON.parse(readFileSync(path.join(folder, SKILL_ORIGIN_FILE), 'utf8'))
    // Of the parsed value only files is checked; a file that can't be read or has another form
    // counts as no manifest.
    return isRecord(value?.files) ? { version: 1, files: value.files as never } : null
  } catch {
    return null
  }
}

/** Nothing for a folder without readable files. */
export async function computeSkillTreeManifest(
  folder: string,
): Promise<SkillOriginManifest | null> {
  const files: SkillOriginManifest['files'] = {}
  for (const { path: relative, size, mtime } of (await walkSkillDir(folder)).files) {
    const sha1 = await hashFileContent(path.join(folder, relative))
    if (sha1) files[relative] = [size, mtime, sha1]
  }
  return Object.keys(files).length > 0 ? { version: 1, files } : null
}

export function writeOriginManifest(folder: string, manifest: SkillOriginManifest): boolean {
  try {
    writeWhole(path.join(folder, SKILL_ORIGIN_FILE), JSON.stringify(manifest))
    return true
  } catch (error) {
    hostLog.error(`[Skill] 目录基线写入失败 ${folder}:`, (error as Error).message)
    return false
  }
}

/** Reads only files whose time has moved, and remembers the new time of those that are the same. */
export async function isSkillTreeChanged(
  folder: string,
  manifest: SkillOriginManifest,
): Promise<boolean> {
  const { files, truncated } = await walkSkillDir(folder)
  // A tree cut off at the limit can't be compared whole, so it counts as unchanged.
  if (truncated) {
    hostLog.warn(`[Skill] 目录文件数超过 ${ORIGIN_SCAN_MAX_FILES}，跳过改造比对: ${folder}`)
    return false
  }
  const known = new Map(Object.entries(manifest.files))
  // Sizes alone would miss deletions: with a and b recorded and only a left, the size test passes,
  // and the count of 1 against 2 shows the change. A new file has no recorded size and fails the
  // size test.
  const isSameSize = files.every(({ path: relative, size }) => known.get(relative)?.[0] === size)
  if (!isSameSize || files.length !== known.size) return true

  // Past the size test each path is known, which makes the ! hold here and below.
  const touched = files.filter(({ path: relative, mtime }) => known.get(relative)![1] !== mtime)
  if (touched.length === 0) return false
  const bytes = touched.reduce((sum, { size }) => sum + size, 0)
  // The limit is for the sum of the touched files; exactly 33554432 bytes are still read.
  if (bytes > ORIGIN_HASH_MAX_BYTES) {
    hostLog.warn(`[Skill] 待比对内容 ${bytes} 字节超过上限，按「已改造」保守处理: ${folder}`)
    return true
  }
  for (const { path: relative, size, mtime } of touched) {
    const recorded = known.get(relative)![2]
    const sha1 = await hashFileContent(path.join(folder, relative))
    if (sha1 && sha1 !== recorded) return true
    known.set(relative, [size, mtime, recorded])
  }
  // A failed write is only logged: the verdict stands, and the next check reads the touched files
  // again.
  writeOriginManifest(folder, { version: 1, files: Object.fromEntries(known) })
  return false
}
