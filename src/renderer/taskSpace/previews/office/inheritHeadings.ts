import { eachElement } from '../../../../shared/word/eachElement'

/** No longer than programs write them, since each is put into all sections that follow. */
const REFERENCE_RE = /<w:(?:header|footer)Reference\s[^<>]{0,1000}>/g

/** Whether it is a header or a footer, and of which pages. */
const kindOf = (reference: string) =>
  `${reference.slice(0, 9)} ${/w:type="(first|even)"/.exec(reference)?.[1]}`

/** A section without a header of its own has that of the section before it, which the renderer doesn't know. */
export function inheritHeadings(markup: string): string {
  const known = new Map<string, string>()
  return eachElement(markup, 'w:sectPr', (section) => {
    const own = new Map(section.match(REFERENCE_RE)?.map((one) => [kindOf(one), one]))
    const inherited = Array.from(known).filter(([kind]) => !own.has(kind))
    for (const [kind, reference] of own) known.set(kind, reference)
    return section.replace('>', `>${inherited.map(([, reference]) => reference).join('')}`)
  })
}
