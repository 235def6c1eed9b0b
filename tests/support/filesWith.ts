import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'

/** The files of a folder, at any depth, in which one of the texts stands in clear. */
export function filesWith(folder: string, ...texts: string[]): string[] {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true })
  return entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => path.join(parentPath, name))
    .filter((file) => {
      const content = readFileSync(file)
      return texts.some((text) => content.includes(text) || content.includes(text, 0, 'utf16le'))
    })
}
