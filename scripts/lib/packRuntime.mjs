// Puts the agent runtime into an installed program, as one file that it unpacks on its first start.
import { createWriteStream, cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { ZipFile } from 'yazl'
import { ROOT } from './root.mjs'
import { layOutRuntime } from './runtime.mjs'

async function zipFolder(folder, file) {
  const zip = new ZipFile()
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    const source = path.join(entry.parentPath, entry.name)
    const name = path.relative(folder, source).split(path.sep).join('/')
    if (entry.isFile()) zip.addFile(source, name)
  }
  zip.end()
  await pipeline(zip.outputStream, createWriteStream(file))
}

export async function packRuntime(target, bundle) {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'runtime-'))
  try {
    await layOutRuntime(folder, { bundle, isPackaged: true })
    mkdirSync(target, { recursive: true })
    await zipFolder(folder, path.join(target, 'runtime.zip'))
  } finally {
    rmSync(folder, { recursive: true })
  }
  // The program unpacks with it there, which is faster.
  if (process.platform === 'win32')
    cpSync(
      path.join(ROOT, 'node_modules/7zip-bin/win', process.arch, '7za.exe'),
      path.join(target, '7za.exe'),
    )
}
