// Remembers which sources the last build was made from.
import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { ROOT } from './root.mjs'

const STAMPS = path.join(ROOT, 'dist/.stamps.json')

function* filesBelow(target) {
  if (statSync(target).isFile()) {
    yield target
    return
  }
  // Sorted by name, because the order of a folder's entries may differ between file systems and
  // would change the digest.
  for (const entry of readdirSync(target, { withFileTypes: true }).sort((a, b) =>
    a.name < b.name ? -1 : 1,
  ))
    yield* filesBelow(path.join(target, entry.name))
}

function digestOf(source) {
  const hash = createHash('sha256')
  for (const file of filesBelow(path.join(ROOT, source))) {
    // A changed test thus leaves the digest as it was.
    if (/\.test\.\w+$/.test(file)) continue
    // The path is hashed too, so that renaming a file counts as a change; the zero byte divides it
    // from the content.
    hash.update(path.relative(ROOT, file)).update('\0').update(readFileSync(file))
  }
  return hash.digest('hex')
}

/** Reads each source once, though several parts of the program are made from it. */
export function createFingerprints() {
  const digests = new Map()
  return (sources) => {
    // A digest is kept as long as this function lives, so later edits to a source go unnoticed.
    for (const source of sources) if (!digests.has(source)) digests.set(source, digestOf(source))
    const all = sources.map((source) => digests.get(source)).join()
    return createHash('sha256').update(all).digest('hex')
  }
}

export function readStamps() {
  try {
    return JSON.parse(readFileSync(STAMPS, 'utf8'))
  } catch {
    // Without readable stamps no earlier build is known.
    return {}
  }
}

export function writeStamps(stamps) {
  mkdirSync(path.dirname(STAMPS), { recursive: true })
  writeFileSync(STAMPS, JSON.stringify(stamps, null, 2))
}
