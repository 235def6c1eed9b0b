import { existsSync, readFileSync } from 'node:fs'
import { writeWhole } from '../../../../files/writeWhole'

/** Answers whether the file held something else. */
export function writeIfChanged(file: string, text: string): boolean {
  if (existsSync(file) && readFileSync(file, 'utf8') === text) return false
  writeWhole(file, text)
  return true
}
