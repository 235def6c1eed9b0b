/**
 * Turns the sizes of listings into numbers, and numbers into text in steps of 1024.
 */
const KIB = 1024
const MIB = 1024 * KIB

/** Listings give bytes as decimal text. */
export function parseSize(size: number | string | undefined | null): number | undefined {
  // Number('') is 0, so an empty text would otherwise pass for an empty file.
  if (size === undefined || size === null || size === '') return undefined
  const bytes = Number(size)
  return Number.isFinite(bytes) && bytes >= 0 ? bytes : undefined
}

export function formatFileSize(bytes: number | undefined | null): string {
  if (bytes === undefined || bytes === null || !Number.isFinite(bytes)) return ''
  if (bytes < KIB) return `${bytes} B`
  return bytes < MIB ? `${(bytes / KIB).toFixed(1)} KB` : `${(bytes / MIB).toFixed(1)} MB`
}
