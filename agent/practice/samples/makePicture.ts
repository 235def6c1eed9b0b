/*
 * Draws a picture pixel by pixel and encodes it without an image library: `colourAt` gives the
 * colours, `makePicture` lays them out in rows, and `chunk` frames each part.
 */
import { crc32, deflateSync } from 'node:zlib'

const WIDTH = 480
const HEIGHT = 270
const SUN = { x: 340, y: 90, radius: 46 }

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data])
  const framed = Buffer.alloc(content.length + 8)
  // The length counts the data alone, whereas the checksum covers the type as well.
  framed.writeUInt32BE(data.length, 0)
  content.copy(framed, 4)
  framed.writeUInt32BE(crc32(content), content.length + 4)
  return framed
}

/** Hills under a sun. */
function colourAt(x: number, y: number): number[] {
  // The nearest shape is tested first, as y grows downwards and the first match wins.
  if (y > 190 + 30 * Math.sin(x / 60)) return [29, 199, 138]
  if (y > 150 + 40 * Math.sin(x / 90 + 2)) return [120, 220, 185]
  if (Math.hypot(x - SUN.x, y - SUN.y) < SUN.radius) return [255, 209, 102]
  return [200 + y / 5, 228 + y / 10, 255]
}

/** A landscape, as PNG. */
export function makePicture(): Buffer {
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0])
  header.writeUInt32BE(WIDTH, 0)
  header.writeUInt32BE(HEIGHT, 4)
  // The leading 0 means an unfiltered row, so each takes 1 + 480 * 3 = 1441 bytes.
  const rows = Array.from({ length: HEIGHT }, (_row, y) => [
    0,
    ...Array.from({ length: WIDTH }, (_pixel, x) => colourAt(x, y)).flat(),
  ])
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.from(rows.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
