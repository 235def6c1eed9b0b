import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { isWithin } from '../../../../files/isWithin'

/** Where a package keeps components of a kind, by its own word; never outside of it. */
export function componentPaths(declared: unknown, root: string, usual: string[]): string[] {
  const named = [declared]
    .flat()
    .filter((entry) => typeof entry === 'string' && entry.trim())
    .map((entry) => (entry as string).trim())
  const all = [...named, ...usual].map((entry) => path.resolve(root, entry.replace(/^\.\//, '')))
  return [...new Set(all)].filter((target) => isWithin(path.resolve(root), target))
}

/** All files in a folder and those below it, down to a depth; hidden ones are left out. */
async function filesBelow(folder: string, depth: number): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const shown = entries
    .filter(({ name }) => !name.startsWith('.'))
    .toSorted((a, b) => a.name.localeCompare(b.name))
  const found = await Promise.all(
    shown.map(async (entry): Promise<string[]> => {
      const target = path.join(folder, entry.name)
      if (entry.isDirectory()) return depth > 0 ? filesBelow(target, depth - 1) : []
      return entry.isFile() ? [target] : []
    }),
  )
  return found.flat()
}

/** The files that fit, of places that are files or folders. */
export async function findFiles(
  places: string[],
  depth: number,
  fits: (file: string) => boolean,
): Promise<string[]> {
  const found = await Promise.all(
    places.map(async (place) => {
      const stats = await stat(place).catch(() => undefined)
      if (!stats) return []
      return (stats.isDirectory() ? await filesBelow(place, depth) : [place]).filter(fits)
    }),
  )
  return [...new Set(found.flat())]
}

export const isMarkdown = (file: string): boolean => /\.md$/i.test(file)
export const stemOf = (file: string): string => path.basename(file).replace(/\.md$/i, '')
