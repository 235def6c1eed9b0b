/** Some programs end lines with a carriage return alone, which no browser shows. Takes a text part by part. */
export function createLineBreaker() {
  let isOld: boolean | undefined
  return (part: string): string => {
    const breaks = isOld === undefined && /\r(?=[^\n])|\n/.exec(part)
    if (breaks) isOld = breaks[0] === '\r'
    return isOld ? part.replaceAll('\r', '\n') : part
  }
}
