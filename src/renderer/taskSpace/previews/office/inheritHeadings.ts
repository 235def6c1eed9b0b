const SECTION_RE = /(<w:sectPr(?:\s[^>]*)?>)([^]*?<\/w:sectPr>)/g
const REFERENCE_RE = /<w:(?:header|footer)Reference\s[^>]*>/g

/** Whether it is a header or a footer, and of which pages. */
const kindOf = (reference: string) =>
  `${reference.slice(0, 9)} ${/w:type="(\w+)"/.exec(reference)?.[1]}`

/** A section without a header of its own has that of the section before it, which the renderer doesn't know. */
export function inheritHeadings(markup: string): string {
  const known = new Map<string, string>()
  return markup.replace(SECTION_RE, (_, opening: string, content: string) => {
    const own = new Map(content.match(REFERENCE_RE)?.map((one) => [kindOf(one), one]))
    const inherited = Array.from(known).filter(([kind]) => !own.has(kind))
    for (const [kind, reference] of own) known.set(kind, reference)
    return opening + inherited.map(([, reference]) => reference).join('') + content
  })
}
