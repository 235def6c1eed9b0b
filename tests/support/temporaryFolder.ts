import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { removeFolder } from './removeFolder'

/** A run has a temporary folder of its own, so that whatever its tests leave there goes with it. */
export default function setup(): () => Promise<void> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-run-'))
  Object.assign(process.env, { TMPDIR: folder, TEMP: folder, TMP: folder })
  return () => removeFolder(folder)
}
