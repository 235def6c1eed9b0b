/*
 * Merges ten series into one list whose order gives the pictures their ids, counted from 1.
 */
import { buildings } from './series/buildings'
import { interfaces } from './series/interfaces'
import { landscapes } from './series/landscapes'
import { letters } from './series/letters'
import { light } from './series/light'
import { objects } from './series/objects'
import { packaging } from './series/packaging'
import { patterns } from './series/patterns'
import { plants } from './series/plants'
import { posters } from './series/posters'

/**
 * The order of the keys sets the ids and their names the files: letters is fourth, so its second
 * picture is id 14, letters-2.jpg. Copies already in storage keep their old id after a reorder.
 */
const SERIES = {
  posters,
  objects,
  landscapes,
  letters,
  buildings,
  patterns,
  interfaces,
  plants,
  packaging,
  light,
}

/** One of each kind after the other, as somebody collects who looks at everything. */
export const INSPIRATIONS = [0, 1, 2, 3].flatMap((place) =>
  Object.entries(SERIES).map(([name, series]) => ({
    ...series.pictures[place]!,
    series,
    file: `${name}-${place + 1}.jpg`,
  })),
)

export type SampleInspiration = (typeof INSPIRATIONS)[number]
