/*
 * Takes the extension from a file's name and sorts files by it: `A.PNG` gives `png`, and a name
 * without one gives an empty text.
 */
import path from 'node:path'

const CACHED_IMAGES = new Set(['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'ico', 'avif', 'svg'])

export const extensionOf = (file: string) => path.posix.extname(file).slice(1).toLowerCase()

export const isWebPage = (extension: string) => extension === 'html' || extension === 'htm'

export const isCacheableImageExt = (extension: string) => CACHED_IMAGES.has(extension)
