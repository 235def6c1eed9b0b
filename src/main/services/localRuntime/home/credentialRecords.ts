import { existsSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'

const RECORDS_FILE = '.credentials.yaml'
const RECORDS_HEADER = /^records:\s*(#.*)?$/
const RECORD_KEY_LINE = /^([^:]+):/

interface HealedRecords {
  changed: boolean
  removedKeys: string[]
}

const unquoteKey = (key: string) => key.trim().replace(/^["']|["']$/g, '')
const isBlank = (line: string) => line.trim() === ''
const isComment = (line: string) => line.trim().startsWith('#')
const indentOf = (line: string) => line.length - line.trimStart().length

/** Takes out the records whose keys the runtime would refuse: those without a "/". */
export function sanitizeCredentialRecords(content: string): HealedRecords & { content: string } {
  const removedKeys: string[] = []
  const kept: string[] = []
  let header = -1
  let isInRecords = false
  let isSkipping = false
  let hasBody = false

  for (const line of content.split('\n')) {
    const indent = indentOf(line)
    if (indent === 0 && !isBlank(line) && !isComment(line)) {
      isSkipping = false
      isInRecords = RECORDS_HEADER.test(line.trim())
      if (isInRecords) header = kept.length
    } else if (isInRecords) {
      if (isSkipping && (isBlank(line) || indent > 2)) continue
      isSkipping = false
      const key = unquoteKey(RECORD_KEY_LINE.exec(line)?.[1] ?? '')
      if (indent === 2 && !isComment(line) && key && !key.includes('/')) {
        removedKeys.push(key)
        isSkipping = true
        continue
      }
      hasBody ||= !isBlank(line)
    }
    kept.push(line)
  }
  if (removedKeys.length === 0) return { changed: false, removedKeys, content }
  if (!hasBody) kept[header] = 'records: {}'
  return { changed: true, removedKeys, content: kept.join('\n') }
}

const timeStamp = () => new Date().toISOString().replace(/[-:]/g, '').slice(0, 15)

/** Mends the runtime's own file, which it would otherwise not start with, and keeps the old one. */
export function healCredentialRecords(home: string): HealedRecords & { backupPath?: string } {
  const file = path.join(home, RECORDS_FILE)
  const backupPath = `${file}.bak-${timeStamp()}`
  try {
    const old = readFileSync(file, 'utf8')
    const { changed, removedKeys, content } = sanitizeCredentialRecords(old)
    if (!changed) return { changed, removedKeys }
    // Not a copy, which others could read wherever they could read the file.
    writeWhole(backupPath, old)
    writeWhole(file, content)
    return { changed, removedKeys, backupPath }
  } catch {
    return { changed: false, removedKeys: [] }
  }
}

/** Only while no runtime of this home is alive. Answers whether one had left its lock. */
export function clearStaleCredentialLock(home: string): boolean {
  const lock = path.join(home, `${RECORDS_FILE}.lock`)
  if (!existsSync(lock)) return false
  try {
    rmSync(lock, { recursive: true })
    return true
  } catch {
    return false
  }
}
