// Draws the works of the sample experts anew: `node scripts/drawWorks.mjs`.
import path from 'node:path'
import { drawPictures } from './lib/drawPictures.mjs'
import { ROOT } from './lib/root.mjs'
import { everyday } from './works/everyday.mjs'
import { studio } from './works/studio.mjs'

const FOLDER = path.join(ROOT, 'src/renderer/experts/pictures/works')
/**
 * Shared by all works, so their shapes must be laid out for 480 by 300.
 */
const SIZE = [480, 300]

// The key is the file name; studio wins if both hold the same one.
await drawPictures(
  Object.entries({ ...everyday, ...studio }).map(([stem, shapes]) => ({
    file: path.join(FOLDER, `${stem}.png`),
    size: SIZE,
    shapes,
  })),
)
