/** An address may be written with escapes and in capitals. */
const ADDRESS_RE = /url\(|\\/i

/** What an element's own attributes paint it with, as the browser reads them. */
export function* styleAttributes({
  attributes,
  style,
}: SVGElement): Generator<[property: string, value: string]> {
  const read = document.createElement('i').style
  for (const { name, value } of Array.from(attributes)) {
    if (name === 'style' || !ADDRESS_RE.test(value)) continue
    read.setProperty(name, value)
    yield [name, read.getPropertyValue(name) || value]
  }
  for (const name of Array.from(style ?? [])) yield [name, style.getPropertyValue(name)]
}
