import { createReadStream } from 'node:fs'
import { text } from 'node:stream/consumers'

/** Packed, a text of any length is a few bytes: no honest package says as much in one file. */
const MAX_TEXT_BYTES = 4 * 1024 * 1024

/** What a file of a package says; empty when it can't be read. */
export const readBeginning = (file: string): Promise<string> =>
  text(createReadStream(file, { end: MAX_TEXT_BYTES - 1 })).catch(() => '')
