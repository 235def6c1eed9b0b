import { mkdir, writeFile } from 'node:fs/promises'
import path from 'node:path'

/** Writes texts by their relative paths. */
export async function writeFiles(files: Record<string, string>, folder: string): Promise<void> {
  for (const [name, text] of Object.entries(files)) {
    await mkdir(path.dirname(path.join(folder, name)), { recursive: true })
    await writeFile(path.join(folder, name), text)
  }
}
