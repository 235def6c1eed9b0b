/** Finds a sign from a place on. Asked with rising places, it reads a text once, however often it fails. */
export function createFinder(text: string, sign: string) {
  let found = -2
  return (from: number): number => {
    if (found === -1 || found >= from) return found
    return (found = text.indexOf(sign, from))
  }
}
