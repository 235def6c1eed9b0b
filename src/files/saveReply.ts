import { open } from 'node:fs/promises'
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
  replaceFile(file, async (temporary, target) => {
    // A stream that opens it by itself may do so after the reply has failed, and leave it behind.
    const kept = await open(temporary, 'w', rightsOf(target, options))
    await pipeline(
      body ? Readable.fromWeb(body as ReadableStream) : Readable.from([]),
      kept.createWriteStream({ flush: true }),
    )
  })
