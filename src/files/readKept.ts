import { existsSync, readFileSync, renameSync } from 'node:fs'

/**
 * What a file keeps as JSON, read by whoever will write it again. A damaged file is put aside, so that
 * writing destroys nothing; one that can't be read at all throws, and must not be written.
 */
export function readKept<T>(
  file: string,
  isValid: (value: unknown) => value is T,
  onDamage: (error: Error, aside: string) => void = () => {},
): T | undefined {
  if (!existsSync(file)) return undefined
  const text = readFileSync(file, 'utf8')
  if (!text.trim()) return undefined
  try {
    const value: unknown = JSON.parse(text)
    if (!isValid(value)) throw new SyntaxError('The file holds something else')
    return value
  } catch (error) {
    const aside = `${file}.damaged-${Date.now()}`
    renameSync(file, aside)
    onDamage(error as Error, aside)
    return undefined
  }
}
