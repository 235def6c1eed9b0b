/** Agents like to fence what they write. */
function stripCodeFence(text: string): string {
  const opened = text.trim().replace(/^```(?:json)?\s*/i, '')
  return (opened.endsWith('```') ? opened.slice(0, -3) : opened).trim()
}

/** Texts are passed over whole, or they would lose commas of their own. */
const removeTrailingCommas = (json: string): string =>
  json.replace(/("(?:[^"\\]|\\.)*")|,(?=\s*[}\]])/g, (_, text: string = '') => text)

function parse(json: string): object | null {
  try {
    const value: unknown = JSON.parse(json)
    return typeof value === 'object' ? value : null
  } catch {
    return null
  }
}

/** The object or array that a text holds, also when words stand around it; null when there is none. */
export function extractCanvasPlanJson(text: unknown): object | null {
  if (typeof text !== 'string' || !text) return null
  const stripped = stripCodeFence(text)
  const [start, end] = [stripped.indexOf('{'), stripped.lastIndexOf('}')]
  const candidates =
    start >= 0 && end > start ? [stripped, stripped.slice(start, end + 1)] : [stripped]
  for (const candidate of candidates) {
    const found = parse(candidate) ?? parse(removeTrailingCommas(candidate))
    if (found) return found
  }
  return null
}
