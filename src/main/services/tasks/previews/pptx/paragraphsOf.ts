const ENTITIES: Record<string, string> = {
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&apos;': "'",
  '&amp;': '&',
}

const decoded = (text: string) =>
  text.replace(/&(?:lt|gt|quot|apos|amp);/g, (one) => ENTITIES[one]!)

/** Cut at its tags, so that a part without closing ones takes no longer than another. */
const contentsOf = (xml: string, tag: string): string[] =>
  xml
    .split(new RegExp(`<${tag}(?=[\\s>])[^<>]*(?<!/)>`))
    .slice(1)
    .flatMap((rest) => {
      const end = rest.indexOf(`</${tag}>`)
      return end < 0 ? [] : [rest.slice(0, end)]
    })

const runsOf = (xml: string) =>
  contentsOf(xml, 'a:t')
    .map(decoded)
    .filter((run) => run.trim())
    .join('')
    .trim()

/** The paragraphs of a slide, or of its notes. */
export function paragraphsOf(xml: string): string[] {
  const paragraphs = contentsOf(xml, 'a:p').map(runsOf).filter(Boolean)
  return paragraphs.length > 0 ? paragraphs : [runsOf(xml)].filter(Boolean)
}
