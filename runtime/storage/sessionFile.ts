import {
  appendFileSync,
  copyFileSync,
  mkdirSync,
  readFileSync,
  statSync,
  truncateSync,
} from 'node:fs'
import path from 'node:path'
import { continues, isPiece, joined, openMemory } from '../../agent'
import type { Memory, SessionRecord, Transcript } from '../../agent'
import { readFrames, toFrame } from './zstdFrames'

export const SESSION_FILE = 'session.v4.jsonl.zstd'
/** Holds the text that is just being written, piece by piece, until the session takes it in whole. */
const PIECES_FILE = 'pieces.jsonl'

/** What is settled when a session begins. */
export interface SessionHeader {
  id: string
  cwd: string
  createdAt: number
  parentSessionId?: string
  origin?: 'subagent'
}

const readOrNothing = (file: string): Buffer => {
  try {
    return readFileSync(file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return Buffer.alloc(0)
    throw error
  }
}

/** All of it or, as on a full disk, nothing: half a frame would hide those after it. */
function appendFrame(file: string, frame: Buffer): void {
  const { size } = statSync(file)
  try {
    appendFileSync(file, frame)
  } catch (error) {
    truncateSync(file, size)
    throw error
  }
}

/** Its records, without one that a crash tore; whatever else can't be read is kept beside it. */
function readWhole(file: string): string[] {
  const bytes = readFileSync(file)
  const { contents, end } = readFrames(bytes)
  if (contents.length === 0) throw new Error(`The session can't be read: ${file}`)
  if (end === bytes.length) return contents
  const isDamaged =
    bytes.length - end > 4 && !bytes.subarray(end, end + 4).equals(bytes.subarray(0, 4))
  if (isDamaged) copyFileSync(file, `${file}.damaged-${Date.now()}`)
  truncateSync(file, end)
  return contents
}

function readPieces(file: string): SessionRecord[] {
  return readOrNothing(file)
    .toString()
    .split('\n')
    .flatMap((line) => {
      try {
        return [JSON.parse(line) as SessionRecord]
      } catch {
        return []
      }
    })
}

export function createSessionFile(folder: string, header: SessionHeader): void {
  mkdirSync(folder, { recursive: true })
  appendFileSync(path.join(folder, SESSION_FILE), toFrame(JSON.stringify(header)), { mode: 0o600 })
}

export interface OpenedSession {
  header: SessionHeader
  transcript: Transcript
  memory: Memory
}

/** A session's past, in which each text is one record, however small the pieces were that it came in. */
export function openSessionFile(folder: string): OpenedSession {
  const file = path.join(folder, SESSION_FILE)
  const piecesFile = path.join(folder, PIECES_FILE)
  const [header, ...records] = readWhole(file).map((line) => JSON.parse(line))
  /** The last record is in pieces so far. */
  let isOpen = false

  function keepOpenText(): void {
    if (!isOpen) return
    appendFrame(file, toFrame(JSON.stringify(records.at(-1))))
    truncateSync(piecesFile)
    isOpen = false
  }

  function take(piece: SessionRecord): void {
    // Its place is that of the last piece, after all that was told before.
    if (isOpen) records.push({ ...joined(records.pop(), piece), offset: piece.offset })
    else records.push(piece)
    isOpen = true
  }

  const endOtherText = (record: SessionRecord): void => {
    if (isOpen && !continues(record, records.at(-1))) keepOpenText()
  }

  const keptOffset = records.at(-1)?.offset ?? -1
  for (const piece of readPieces(piecesFile).filter(({ offset }) => offset > keptOffset)) {
    endOtherText(piece)
    take(piece)
  }
  keepOpenText()

  return {
    header,
    memory: openMemory(path.join(folder, 'memory')),
    transcript: {
      records,
      append(record): void {
        endOtherText(record)
        if (isPiece(record)) {
          appendFileSync(piecesFile, `\n${JSON.stringify(record)}`, { mode: 0o600 })
          take(record)
        } else {
          appendFrame(file, toFrame(JSON.stringify(record)))
          records.push(record)
        }
      },
    },
  }
}
