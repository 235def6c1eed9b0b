/** Without its last piece, in which no tag ends: looking for an end there would take too long. */
const closedPart = (html: string) => html.slice(0, html.lastIndexOf('>') + 1)

const CSS_ADDRESS = /\burl\(\s*(?:"([^"]*)"|'([^']*)'|([^()"'\s]+))\s*\)/gi

/** The last attribute of that name counts, and one such as "data-src" too. */
function attributesOf(html: string, tags: RegExp, name: string): string[] {
  const attribute = new RegExp(`\\b${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s"'>]+))`, 'gi')
  return [...closedPart(html).matchAll(tags)].map(([tag]) => {
    const [, double, single, plain] = [...tag.matchAll(attribute)].at(-1) ?? []
    return double ?? single ?? plain ?? ''
  })
}

/** Pictures of other sites that a web page shows, each once. */
export function collectHttpImageUrls(html: string): string[] {
  const found = [
    ...attributesOf(html, /<(?:img|source)\b[^>]*>/gi, 'src'),
    ...attributesOf(html, /<video\b[^>]*>/gi, 'poster'),
    ...[...html.matchAll(CSS_ADDRESS)].map((match) => match.slice(1).join('')),
  ]
  const addresses = found.map((address) => address.trim()).filter((one) => /^https?:/i.test(one))
  return [...new Set(addresses)]
}
