import { randomBytes } from 'node:crypto'
import path from 'node:path'
import { withoutRefused } from '../system/fileName'

const MAX_NAME_LENGTH = 120
/** Some systems count bytes, up to 255, of which time and chance take a part. */
const MAX_NAME_BYTES = 230

/** A name that every file system takes. However long it is, it keeps its ending, which tells the type. */
function sanitizeAttachmentName(name: string): string {
  const safe = withoutRefused(name.trim())
  const ending = path.extname(safe).slice(0, 16)
  let stem = safe.slice(0, safe.length - ending.length).slice(0, MAX_NAME_LENGTH - ending.length)
  while (Buffer.byteLength(stem + ending) > MAX_NAME_BYTES) stem = stem.slice(0, -1)
  return stem + ending
}

/** Two attachments of one name are told apart by time and chance. */
export const storedName = (name: string): string =>
  `${Date.now()}-${randomBytes(3).toString('hex')}-${sanitizeAttachmentName(name)}`
