// Installs the packages of the lock file when they aren't there yet.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { ROOT } from './root.mjs'

const MARK = path.join(ROOT, 'node_modules/.installed')

export function ensurePackages() {
  const lock = readFileSync(path.join(ROOT, 'package-lock.json'))
  const wanted = createHash('sha256').update(lock).digest('hex')
  if (existsSync(MARK) && readFileSync(MARK, 'utf8') === wanted) return
  console.log('Installing packages ...')
  // npm is a batch file on Windows, which starts only through the shell; no outside text is in the line.
  const result = spawnSync('npm ci --no-audit --no-fund', {
    cwd: ROOT,
    stdio: 'inherit',
    shell: true,
  })
  if (result.status !== 0) throw new Error('The packages could not be installed (npm ci failed).')
  writeFileSync(MARK, wanted)
}
