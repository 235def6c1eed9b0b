import path from 'node:path'

/** Beside the sources, also when the services run from their build. */
const SERVICES = path.resolve(
  import.meta.dirname,
  path.basename(import.meta.dirname) === 'dist' ? '../services' : '.',
)

/** A drawing that comes with the samples. */
export const samplePicture = (kind: 'experts' | 'events' | 'inspirations', file: string): string =>
  path.join(SERVICES, kind, 'pictures', path.basename(file))
