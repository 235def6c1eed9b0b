const after = (place: number, length: number) => (place < 0 ? Infinity : place + length)

/** The place after a string or a comment that begins here, or undefined when none does. */
function skip(script: string, start: number): number | undefined {
  const quote = script[start]!
  if (script.startsWith('//', start)) return after(script.indexOf('\n', start), 1)
  if (script.startsWith('/*', start)) return after(script.indexOf('*/', start + 2), 2)
  if (!'"\'`'.includes(quote)) return undefined
  for (let at = start + 1; at < script.length; at++) {
    const sign = script[at]!
    if (sign === quote || (quote !== '`' && sign === '\n')) return at + 1
    if (sign === '\\') at++
  }
  return Infinity
}

/** Whether an escaped double quote stands outside of any string, where no script may have one. */
export function hasStrayEscape(script: string): boolean {
  let at = 0
  while (at < script.length) {
    if (script.startsWith('\\"', at)) return true
    at = skip(script, at) ?? at + 1
  }
  return false
}
