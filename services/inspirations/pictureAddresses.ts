import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../src/files/writeWhole'
import type { ServiceContext } from '../context'
import type { ObjectStore } from '../storage/objectStore'
import { INSPIRATIONS } from './inspirations'

/** Beside this file; the built program has them beside itself. */
const PICTURES = ['pictures', 'inspirations']
  .map((folder) => path.join(import.meta.dirname, folder))
  .find(existsSync)!

export const pictureOf = (id: number) => INSPIRATIONS[(id - 1) % INSPIRATIONS.length]!

/** The pictures lie in the storage, as everything that users keep. */
export const createPictureAddresses =
  ({ faults }: ServiceContext, objects: ObjectStore) =>
  (id: number): string => {
    const place = { bucket: 'private', key: `inspirations/${id}.jpg` }
    const file = objects.fileOf(place.bucket, place.key)
    if (!existsSync(file)) writeWhole(file, readFileSync(path.join(PICTURES, pictureOf(id).file)))
    return objects.signedUrl(place, faults.take('expiredAddresses') ? 0 : undefined)
  }
