import path from 'node:path'
import { writeOrOwe } from '../../../files/lateWrites'
import { readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import { isRecord } from '../../../shared/isRecord'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'

type AuthStore = Record<string, unknown>

/** What the file holds: read once, and written with every change. */
let kept: { file: string; store: Readonly<AuthStore> } | undefined
let hasToldUnreadable = false

const currentFile = () => path.join(getShell().paths.userData, 'auth-store.json')

const logFailure = (what: string, error: unknown) =>
  hostLog.error(`[Auth] ${what} auth-store 失败:`, (error as Error).message)

/** Throws while the file can't be read, and nothing may then be written. */
function load(): NonNullable<typeof kept> {
  const file = currentFile()
  if (kept?.file === file) return kept
  let damage: Error | undefined
  kept = { file, store: readKept(file, isRecord, (error) => (damage = error)) ?? {} }
  // Only now: each line of the log asks the store who is signed in.
  if (damage) logFailure('读取', damage)
  return kept
}

/** The whole store, not to be changed in place; empty while it can't be read. */
export function readAuthStore(): Readonly<AuthStore> {
  try {
    return load().store
  } catch (error) {
    if (!hasToldUnreadable) {
      hasToldUnreadable = true
      logFailure('读取', error)
    }
    return {}
  }
}

/** Changes the entries in one step, so that no two changes interleave. False when not kept. */
export function changeAuthStore(change: (store: AuthStore) => void): boolean {
  try {
    const { file, store } = load()
    const next = { ...store }
    change(next)
    writeWhole(file, JSON.stringify(next))
    kept = { file, store: next }
    return true
  } catch (error) {
    logFailure('写入', error)
    return false
  }
}

/** What the program has found out counts at once, also while the disk has no room for it. */
export function noteAuthEntry(key: string, value: unknown): void {
  try {
    const { file, store } = load()
    kept = { file, store: { ...store, [key]: value } }
    const write = () => writeWhole(kept!.file, JSON.stringify(kept!.store))
    void writeOrOwe(file, write, (error) => logFailure('写入', error))
  } catch (error) {
    logFailure('写入', error)
  }
}

export const setAuthEntry = (key: string, value: unknown): boolean =>
  changeAuthStore((store) => void (store[key] = value))

export const removeAuthEntry = (key: string): boolean =>
  changeAuthStore((store) => void delete store[key])

export const clearAuthStore = (): boolean =>
  changeAuthStore((store) => {
    for (const key of Object.keys(store)) delete store[key]
  })
