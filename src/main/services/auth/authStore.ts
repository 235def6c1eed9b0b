import { chmodSync, existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'

export type AuthStore = Record<string, unknown>

const file = () => path.join(getShell().paths.userData, 'auth-store.json')

const logFailure = (what: string, error: unknown) =>
  hostLog.error(`[Auth] ${what} auth-store 失败:`, (error as Error).message)

function parse(text: string): AuthStore {
  if (!text) return {}
  const content: unknown = JSON.parse(text)
  if (typeof content !== 'object' || !content || Array.isArray(content))
    throw new SyntaxError('not an object')
  return content as AuthStore
}

/** The whole store; empty when it is missing or can't be read. */
export function readAuthStore(): AuthStore {
  try {
    return existsSync(file()) ? parse(readFileSync(file(), 'utf8')) : {}
  } catch (error) {
    logFailure('读取', error)
    return {}
  }
}

/** Reads for a change: what can't be read must not be overwritten, what is damaged is kept aside. */
function readForChange(): AuthStore {
  if (!existsSync(file())) return {}
  const text = readFileSync(file(), 'utf8')
  try {
    return parse(text)
  } catch (error) {
    logFailure('读取', error)
    renameSync(file(), `${file()}.damaged-${Date.now()}`)
    return {}
  }
}

export function writeAuthStore(store: AuthStore): boolean {
  const temporary = `${file()}.${process.pid}.tmp`
  try {
    writeFileSync(temporary, JSON.stringify(store), { mode: 0o600 })
    chmodSync(temporary, 0o600)
    renameSync(temporary, file())
    return true
  } catch (error) {
    logFailure('写入', error)
    rmSync(temporary, { force: true })
    return false
  }
}

/** Reads, changes and writes in one step, so that no two changes interleave. False when not kept. */
export function changeAuthStore(change: (store: AuthStore) => void): boolean {
  try {
    const store = readForChange()
    change(store)
    return writeAuthStore(store)
  } catch (error) {
    logFailure('读取', error)
    return false
  }
}

export const setAuthEntry = (key: string, value: unknown): boolean =>
  changeAuthStore((store) => void (store[key] = value))

export const removeAuthEntry = (key: string): boolean =>
  changeAuthStore((store) => void delete store[key])
