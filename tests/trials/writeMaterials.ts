import { randomFillSync } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { bitmap, HEADER } from './bitmap'

/** What a message may bring along: a short text, a long one and a large picture. */
export function writeMaterials(folder: string): string[] {
  const contents = {
    'brief.txt': 'Draw a poster. '.repeat(50_000),
    'material.txt': 'Draw a poster. '.repeat(500_000),
    // Of many colours, so that nothing can make it smaller.
    'sketch.bmp': randomFillSync(bitmap(1_200, 1_000), HEADER),
  }
  return Object.entries(contents).map(([name, content]) => {
    const file = path.join(folder, name)
    writeFileSync(file, content)
    return file
  })
}
