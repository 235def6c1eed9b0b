import { createWriteStream } from 'node:fs'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { replaceFile } from './replaceFile'
import { rightsOf } from './writeWhole'
import type { WriteOptions } from './writeWhole'

/** Keeps what a server sends, as it comes: a film would fill the memory, and hold up everybody else. */
export const saveReply = (
  { body }: Response,
  file: string,
  options: WriteOptions = {},
): Promise<void> =>
  replaceFile(file, (temporary, target) =>
    pipeline(
      body ? Readable.fromWeb(body as ReadableStream) : Readable.from([]),
      createWriteStream(temporary, { mode: rightsOf(target, options), flush: true }),
    ),
  )
