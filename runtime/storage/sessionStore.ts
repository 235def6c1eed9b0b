import { createHash, randomUUID } from 'node:crypto'
import { existsSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { readKept } from '../../src/files/readKept'
import { writeWhole } from '../../src/files/writeWhole'
import { isRecord } from '../../src/shared/isRecord'
import { failure } from '../failure'
import { createSessionFile, openSessionFile, SESSION_FILE } from './sessionFile'
import type { SessionHeader } from './sessionFile'

/** What a list tells of a session, kept beside it so that a list opens no session. */
export interface SessionNote {
  title: string
  cwd: string
  updatedAt: number
  blank: boolean
  parentSessionId?: string
  origin?: 'subagent'
}

const isId = (id: string) => /^[\w-]+$/.test(id)

/** A folder for each working folder, with a name that people recognise. */
function folderNameOf(cwd: string): string {
  const hash = createHash('sha256').update(cwd).digest('hex').slice(0, 12)
  return `${path
    .basename(cwd)
    .replace(/[^\w-]/g, '_')
    .slice(0, 40)}-${hash}`
}

const namesIn = (folder: string) =>
  existsSync(folder)
    ? readdirSync(folder, { withFileTypes: true })
        .filter((entry) => entry.isDirectory())
        .map(({ name }) => name)
    : []

export function createSessionStore(home: string) {
  const sessionsFolder = path.join(home, 'sessions')
  const noteFile = (id: string) =>
    path.join(home, 'storages/session_projcache/sessions', `${id}.json`)

  const folders = function* (): Generator<[id: string, folder: string]> {
    for (const group of namesIn(sessionsFolder))
      for (const id of namesIn(path.join(sessionsFolder, group)))
        yield [id, path.join(sessionsFolder, group, id)]
  }

  function find(id: string): string {
    const groups = isId(id) ? namesIn(sessionsFolder) : []
    const folder = groups
      .map((group) => path.join(sessionsFolder, group, id))
      .find((one) => existsSync(path.join(one, SESSION_FILE)))
    if (!folder) throw failure('SESSION_NOT_FOUND', `会话不存在：${id}`)
    return folder
  }

  const keepNote = (id: string, note: SessionNote): void =>
    writeWhole(
      noteFile(id),
      JSON.stringify({ record: { rows: { sessionListMetadata: { val: note } } } }),
    )

  function readNote(id: string): SessionNote | undefined {
    const { record } = (readKept(noteFile(id), isRecord) ?? {}) as Record<string, any>
    return record?.rows?.sessionListMetadata?.val
  }

  return {
    create(given: Omit<SessionHeader, 'id' | 'createdAt'>): string {
      const id = randomUUID()
      const header = { id, createdAt: Date.now(), ...given }
      createSessionFile(path.join(sessionsFolder, folderNameOf(given.cwd), id), header)
      keepNote(id, { ...given, title: '', updatedAt: header.createdAt, blank: true })
      return id
    },
    find,
    open: (id: string) => openSessionFile(find(id)),
    keepNote,
    /** Every session with its note; without one when that was lost. */
    list: () => [...folders()].map(([id]) => ({ id, note: readNote(id) })),
  }
}

export type SessionStore = ReturnType<typeof createSessionStore>
