import { randomInt } from 'node:crypto'
import { realpath, rename, rm } from 'node:fs/promises'
import path from 'node:path'

/** Has a file of any size made beside its place; what stood there stays until the new one is whole. */
export async function replaceFile(
  file: string,
  make: (temporary: string, target: string) => Promise<void>,
): Promise<void> {
  // A link stays a link.
  const target = await realpath(file).catch(() => file)
  // A name that is tidied up after a crash, as those of `writeWhole` are.
  const name = `.${process.pid}${randomInt(2 ** 32)}.tmp`
  const temporary = path.join(path.dirname(target), name)
  try {
    await make(temporary, target)
    await rename(temporary, target)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}
