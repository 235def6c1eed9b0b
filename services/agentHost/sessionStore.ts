/*
 * Opens what a session keeps in its sandbox's folder: settings in a general store, and memory and
 * transcript in files named after the session's id. Old transcript lines pass through fromMessage
 * as they are read.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { openMemory, openTranscript } from '../../agent'
import { createStore } from '../store'
import { fromMessage } from './wireMessages'

export interface SessionSettings {
  systemPrompt: string
  model: string
}

/**
 * Ids become parts of file names, so slashes and dots are excluded: "ses-1a" passes, "../a"
 * doesn't.
 */
const isId = (id: string) => /^[\w-]{1,64}$/.test(id)

export const isStoredSession = (folder: string, id: string) =>
  isId(id) && existsSync(path.join(folder, `${id}.json`))

/** A session's settings and its past. */
export function openSessionStore(folder: string, id: string) {
  const settings = createStore<SessionSettings>(folder, id, { systemPrompt: '', model: '' })
  return {
    settings: settings.get,
    // Only the named settings change: { model: 'a' } leaves the system prompt as it was.
    configure: (changes: Partial<SessionSettings>) =>
      settings.change((current) => void Object.assign(current, changes)),
    memory: openMemory(path.join(folder, `${id}.memory`)),
    transcript: openTranscript(path.join(folder, `${id}.jsonl`), fromMessage),
  }
}
