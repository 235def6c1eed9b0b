import { randomUUID } from 'node:crypto'
import { readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { isRunning } from '../../../files/isRunning'

const PARTIAL = /^\.corvale-update-(\d+)-[\w-]+\.part$/

/** A name that nobody can guess, in a folder that others use too. What killed programs left there goes. */
export async function reservePartial(folder: string): Promise<string> {
  for (const name of await readdir(folder)) {
    const owner = PARTIAL.exec(name)?.[1]
    if (owner && !isRunning(Number(owner)))
      await rm(path.join(folder, name), { force: true }).catch(() => {})
  }
  return path.join(folder, `.corvale-update-${process.pid}-${randomUUID()}.part`)
}
