// Draws the pictures of the sample collection anew: `node scripts/drawInspirations.mjs`.
import path from 'node:path'
import { drawPictures } from './lib/drawPictures.mjs'
import { ROOT } from './lib/root.mjs'
import { buildings } from './inspirations/buildings.mjs'
import { interfaces } from './inspirations/interfaces.mjs'
import { landscapes } from './inspirations/landscapes.mjs'
import { letters } from './inspirations/letters.mjs'
import { light } from './inspirations/light.mjs'
import { objects } from './inspirations/objects.mjs'
import { packaging } from './inspirations/packaging.mjs'
import { patterns } from './inspirations/patterns.mjs'
import { plants } from './inspirations/plants.mjs'
import { posters } from './inspirations/posters.mjs'

/**
 * The key and the place in the series make the file name: the first picture in posters becomes
 * posters-1.jpg. Putting a picture anywhere but at the end of its series therefore renames those
 * after it.
 */
const SERIES = {
  posters,
  letters,
  patterns,
  buildings,
  objects,
  landscapes,
  plants,
  interfaces,
  packaging,
  light,
}
const FOLDER = path.join(ROOT, 'services/inspirations/pictures')

// flatMap joins the series into one flat list, so drawPictures gets all of them in a single call.
await drawPictures(
  Object.entries(SERIES).flatMap(([name, pictures]) =>
    pictures.map(([size, shapes], index) => ({
      file: path.join(FOLDER, `${name}-${index + 1}.jpg`),
      size,
      shapes,
    })),
  ),
)
