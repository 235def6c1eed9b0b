import { randomFillSync } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import path from 'node:path'

const [WIDTH, HEIGHT] = [1_200, 1_000]
const HEADER_SIZE = 54

/** Of many colours, so that nothing can make it smaller. */
function bitmap(): Buffer {
  const file = Buffer.alloc(HEADER_SIZE + WIDTH * HEIGHT * 3)
  file.write('BM')
  file.writeUInt32LE(file.length, 2)
  file.writeUInt32LE(HEADER_SIZE, 10)
  file.writeUInt32LE(40, 14)
  file.writeInt32LE(WIDTH, 18)
  file.writeInt32LE(HEIGHT, 22)
  file.writeUInt16LE(1, 26)
  file.writeUInt16LE(24, 28)
  return randomFillSync(file, HEADER_SIZE)
}

/** What a message may bring along: a short text, a long one and a large picture. */
export function writeMaterials(folder: string): string[] {
  const contents = {
    'brief.txt': 'Draw a poster. '.repeat(50_000),
    'material.txt': 'Draw a poster. '.repeat(500_000),
    'sketch.bmp': bitmap(),
  }
  return Object.entries(contents).map(([name, content]) => {
    const file = path.join(folder, name)
    writeFileSync(file, content)
    return file
  })
}
