/**
 * Writes a byte count in steps of 1024, so 1536 becomes "1.5 KB"; an unknown or negative size
 * gives an empty text.
 */
const KIB = 1024
const MIB = 1024 * KIB
const GIB = 1024 * MIB

export function formatFileSize(bytes: number | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return ''
  if (bytes < KIB) return `${bytes} B`
  if (bytes < MIB) return `${(bytes / KIB).toFixed(1)} KB`
  return bytes < GIB ? `${(bytes / MIB).toFixed(1)} MB` : `${(bytes / GIB).toFixed(2)} GB`
}
