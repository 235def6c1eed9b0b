import { randomInt } from 'node:crypto'
import { mkdir, realpath, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { removeLeftovers } from './writeWhole'

/** Has a file of any size made beside its place; what stood there stays until the new one is whole. */
export async function replaceFile(
  file: string,
  make: (temporary: string, target: string) => Promise<void>,
): Promise<void> {
  // A link stays a link.
  const target = await realpath(file).catch(() => file)
  const folder = path.dirname(target)
  const temporary = path.join(folder, `.${process.pid}${randomInt(2 ** 32)}.tmp`)
  await mkdir(folder, { recursive: true })
  removeLeftovers(folder)
  try {
    await make(temporary, target)
    await rename(temporary, target)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}
