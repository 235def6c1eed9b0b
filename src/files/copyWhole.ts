import { constants } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { replaceFile } from './replaceFile'

/** Copies a file of any size. */
export const copyWhole = (source: string, file: string): Promise<void> =>
  replaceFile(file, (temporary) => copyFile(source, temporary, constants.COPYFILE_FICLONE))
