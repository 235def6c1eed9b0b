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

const isTopLevel = (line: string) => indentOf(line) === 0 && !isBlank(line) && !isComment(line)

/** A record begins with its key, two blanks from the edge; all that stands further in belongs to it. */
function dropRefused(lines: string[]) {
  const removedKeys: string[] = []
  const kept: string[] = []
  let isRefused = false
  for (const line of lines) {
    if (isRefused && (isBlank(line) || indentOf(line) > 2)) continue
    const isRecord = indentOf(line) === 2 && !isComment(line)
    const key = isRecord ? unquoteKey(RECORD_KEY_LINE.exec(line)?.[1] ?? '') : ''
    isRefused = key !== '' && !key.includes('/')
    if (isRefused) removedKeys.push(key)
    else kept.push(line)
  }
  return { removedKeys, kept }
}

/** Takes out the records whose keys the runtime would refuse: those without a "/". */
export function sanitizeCredentialRecords(content: string): HealedRecords & { content: string } {
  const lines = content.split('\n')
  const header = lines.findIndex((line) => isTopLevel(line) && RECORDS_HEADER.test(line.trim()))
  const next = lines.findIndex((line, index) => index > header && isTopLevel(line))
  const end = next < 0 ? lines.length : next
  const { removedKeys, kept } = dropRefused(header < 0 ? [] : lines.slice(header + 1, end))
  if (removedKeys.length === 0) return { changed: false, removedKeys, content }
  const title = kept.every(isBlank) ? 'records: {}' : lines[header]!
  const healed = [...lines.slice(0, header), title, ...kept, ...lines.slice(end)]
  return { changed: true, removedKeys, content: healed.join('\n') }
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
