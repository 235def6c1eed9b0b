/** The last part of a path or key; empty for a folder that ends in a slash. */
export const fileNameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** The user's own name for an attachment, without the time and chance that tell two of one name apart. */
export const givenName = (fileName: string): string => fileName.replace(/^\d{13}-[\da-f]{6}-/, '')
