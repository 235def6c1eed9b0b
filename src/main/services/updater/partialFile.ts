import { randomUUID } from 'node:crypto'
import { readdir, rm } from 'node:fs/promises'
import path from 'node:path'

const PARTIAL = /^\.corvale-update-(\d+)-[\w-]+\.part$/

function isRunning(processId: number): boolean {
  try {
    return process.kill(processId, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** A name that nobody can guess, in a folder that others use too. What killed programs left there goes. */
export async function reservePartial(folder: string): Promise<string> {
  for (const name of await readdir(folder)) {
    const owner = PARTIAL.exec(name)?.[1]
    if (owner && !isRunning(Number(owner)))
      await rm(path.join(folder, name), { force: true }).catch(() => {})
  }
  return path.join(folder, `.corvale-update-${process.pid}-${randomUUID()}.part`)
}
