/** What an address spells with escapes. A text may hold a "%" that escapes nothing; it stands for itself. */
export function decoded(text: string, decode = decodeURIComponent): string {
  try {
    return decode(text)
  } catch {
    return text
  }
}
