import path from 'node:path'

// Both judge by the text alone: give them real paths where links could lead elsewhere.

/** Whether a path leads to something in a folder, at any depth. */
export const isBelow = (folder: string, target: string): boolean =>
  target.startsWith(folder.endsWith(path.sep) ? folder : folder + path.sep)

/** The same, or the folder itself. */
export const isWithin = (folder: string, target: string): boolean =>
  target === folder || isBelow(folder, target)
