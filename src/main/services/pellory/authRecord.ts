import { existsSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { isRecord } from '../../../shared/isRecord'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'

/** What lets agents into the user's knowledge base. */
export interface PelloryAuthRecord {
  /** Each connection registers anew. */
  clientId: string
  accessToken: string
  refreshToken?: string
  tokenType: string
  scope?: string
  /** In ms; only reported. */
  expiresAt?: number
  companyFrom?: string
  /** Missing in a record means true. */
  enabled?: boolean
}

const file = () => path.join(getShell().paths.userData, 'pellory-auth.json')

const isAuthRecord = (value: unknown): value is PelloryAuthRecord =>
  isRecord(value) && typeof value.accessToken === 'string' && value.accessToken !== ''

/** Stands in the record's place until the entry of a connection that was given up is gone. */
const LEFT = { isEntryLeft: true }

function readRecord(): unknown {
  try {
    const text = existsSync(file()) ? readFileSync(file(), 'utf8') : ''
    return text && JSON.parse(text)
  } catch (error) {
    hostLog.error('[Pellory] 读取授权缓存失败:', (error as Error).message)
    return undefined
  }
}

export function readPelloryAuth(): PelloryAuthRecord | undefined {
  const record = readRecord()
  return isAuthRecord(record) ? record : undefined
}

export function isEntryLeft(): boolean {
  const record = readRecord()
  return isRecord(record) && record.isEntryLeft === true
}

export const writeEntryLeft = () => writePelloryAuth(LEFT)

export function writePelloryAuth(record: PelloryAuthRecord | typeof LEFT | undefined): void {
  try {
    if (record) writeWhole(file(), JSON.stringify(record))
    else rmSync(file(), { force: true })
  } catch (error) {
    hostLog.error('[Pellory] 写入授权缓存失败:', (error as Error).message)
    throw error
  }
}
