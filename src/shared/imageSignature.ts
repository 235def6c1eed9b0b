/** Longest start of a file that one of the signatures needs. */
export const IMAGE_SIGNATURE_BYTES = 12

const SIGNATURES: Array<[pattern: RegExp, type: string]> = [
  [/^\x89PNG\r\n/, 'image/png'],
  [/^\xff\xd8\xff/, 'image/jpeg'],
  [/^GIF8[79]a/, 'image/gif'],
  [/^RIFF[^]{4}WEBP/, 'image/webp'],
  [/^BM/, 'image/bmp'],
  [/^(?:II\*\0|MM\0\*)/, 'image/tiff'],
  [/^[^]{4}ftypavi[fs]/, 'image/avif'],
  [/^[^]{4}ftyp(?:hei[cx]|mif1|msf1)/, 'image/heic'],
]

/** What a file is by its first bytes, whatever its name says; undefined when it is no known picture. */
export function detectImageMediaTypeBySignature(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, IMAGE_SIGNATURE_BYTES))
  return SIGNATURES.find(([pattern]) => pattern.test(start))?.[1]
}
