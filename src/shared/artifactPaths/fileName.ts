/** The last part of a path or key; empty for a folder that ends in a slash. */
export const fileNameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1)
