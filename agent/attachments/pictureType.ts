const SIGNATURES: Array<[mimeType: string, pattern: RegExp]> = [
  ['image/png', /^\x89PNG/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8/],
  ['image/webp', /^RIFF.{4}WEBP/s],
]

/** The kind of a picture that models can look at, by its bytes; names and headers are often wrong. */
export function pictureType(bytes: Buffer): string | undefined {
  const start = bytes.subarray(0, 12).toString('latin1')
  return SIGNATURES.find(([, pattern]) => pattern.test(start))?.[0]
}
