import {
  existsSync,
  mkdirSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'

const OWNER_ONLY = 0o600
const ANYBODY = 0o666

export interface WriteOptions {
  /** A document of the user's own keeps the rights that it has; all else is for its owner alone. */
  isDocument?: boolean
}

/**
 * Replaces a file in one step: whatever happens meanwhile, a reader finds the old or the new content,
 * never half of it or nothing.
 */
export function writeWhole(
  file: string,
  content: string | Uint8Array,
  { isDocument = false }: WriteOptions = {},
): void {
  // A link stays a link.
  const target = existsSync(file) ? realpathSync(file) : file
  const mode = isDocument
    ? (statSync(target, { throwIfNoEntry: false })?.mode ?? ANYBODY)
    : OWNER_ONLY
  const folder = path.dirname(target)
  // Short, since the file's own name may be as long as the system allows.
  const temporary = path.join(folder, `.${process.pid}.tmp`)
  mkdirSync(folder, { recursive: true })
  try {
    writeFileSync(temporary, content, { mode, flush: true })
    renameSync(temporary, target)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}
