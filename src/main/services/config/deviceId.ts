import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { getShell } from '../../../shell'

let deviceId: string | undefined

/** The same machine computes the same id again when the file is lost. */
function compute(): string {
  const addresses = Object.values(os.networkInterfaces())
    .flatMap((entries) => entries ?? [])
    .filter(({ internal, mac }) => !internal && mac && mac !== '00:00:00:00:00:00')
    .map(({ mac }) => mac)
    .sort()
  return createHash('sha256')
    .update(`${os.hostname()}:${addresses.join(',')}`)
    .digest('hex')
    .slice(0, 16)
}

function readOrCreate(): string {
  const { userData } = getShell().paths
  const file = path.join(userData, '.device-id')
  try {
    const known = readFileSync(file, 'utf8').trim()
    if (known) return known
  } catch {
    // The first start on this machine.
  }
  const id = compute()
  try {
    writeWhole(file, id)
  } catch {
    // The next start computes it again.
  }
  return id
}

export const getDeviceId = () => (deviceId ??= readOrCreate())
