import { constants } from 'node:fs'
import { copyFile, rename, rm } from 'node:fs/promises'
import path from 'node:path'

/** Copies a file of any size; what stood in its place stays until the copy is whole. */
export async function copyWhole(source: string, target: string): Promise<void> {
  // A name that is tidied up after a crash, as those of `writeWhole` are.
  const temporary = path.join(path.dirname(target), `.${process.pid}${Date.now()}.tmp`)
  try {
    await copyFile(source, temporary, constants.COPYFILE_FICLONE)
    await rename(temporary, target)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}
