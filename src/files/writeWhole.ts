import {
  existsSync,
  mkdirSync,
  readdirSync,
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

/** A write takes a moment; an older one was broken off with its program. */
const LEFT_OVER_MS = 60_000

const tidied = new Set<string>()

/** Once for each folder: what a killed program was about to write may hold secrets. */
export function removeLeftovers(folder: string): void {
  if (tidied.has(folder)) return
  tidied.add(folder)
  const tooOld = Date.now() - LEFT_OVER_MS
  try {
    const left = readdirSync(folder).filter((name) => /^\.\d+\.tmp$/.test(name))
    for (const file of left.map((name) => path.join(folder, name)))
      if (statSync(file).mtimeMs < tooOld) rmSync(file)
  } catch {
    // Another program may be tidying up too, and the folder may be one that only takes files.
  }
}

export const rightsOf = (target: string, { isDocument = false }: WriteOptions): number =>
  isDocument ? (statSync(target, { throwIfNoEntry: false })?.mode ?? ANYBODY) : OWNER_ONLY

/**
 * Replaces a file in one step: whatever happens meanwhile, a reader finds the old or the new content,
 * never half of it or nothing.
 */
export function writeWhole(
  file: string,
  content: string | Uint8Array,
  options: WriteOptions = {},
): void {
  // A link stays a link.
  const target = existsSync(file) ? realpathSync(file) : file
  const mode = rightsOf(target, options)
  const folder = path.dirname(target)
  // Short, since the file's own name may be as long as the system allows.
  const temporary = path.join(folder, `.${process.pid}.tmp`)
  mkdirSync(folder, { recursive: true })
  removeLeftovers(folder)
  try {
    writeFileSync(temporary, content, { mode, flush: true })
    renameSync(temporary, target)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}
