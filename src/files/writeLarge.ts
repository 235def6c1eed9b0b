import { writeFile } from 'node:fs/promises'
import { replaceFile } from './replaceFile'

/** For its owner alone, and without holding up whoever else waits for this process. */
export const writeLarge = (file: string, content: string | Uint8Array): Promise<void> =>
  replaceFile(file, (temporary) => writeFile(temporary, content, { mode: 0o600, flush: true }))
