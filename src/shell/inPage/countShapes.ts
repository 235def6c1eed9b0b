/**
 * How many shapes a drawing comes to when all that its rules could ever show is seen at once: what others
 * name is painted for each of them, so a few lines can come to billions. Runs in a page apart, as text: it
 * may use nothing from outside its body.
 * @param paintedAddress as in `shared/drawings`: it leaves addresses of plain drawings as they are
 * @returns a billion at most, also where it can't be told
 */
export function countShapes(drawing: Element, paintedAddress: (address: string) => string): number {
  const ENDLESS = 1e9
  /** A photo, or a blur, which looks at all around each point, costs as much as so many shapes or dashes. */
  const SLOW = 100
  const SLOW_RE =
    /^(?:image|img|fe(?:GaussianBlur|DropShadow|Turbulence|Morphology|Conv.*|.*Lighting))$/
  const UNSEEN_RE = /^(?:desc|title|metadata|style)$/
  /** How far a step looks, or how often. */
  const REACHES = ['radius', 'order', 'numOctaves']
  const SLOW_STYLE_RE = /\b(?:blur|drop-shadow)\(/g
  const NAME_RE = /url\(\s*["']?[^"')#]*#([^"')]*)/gi
  /** An escape could spell anything, and drawings in addresses have rules of their own. */
  const UNTOLD_RE = /\\|data:(?:image\/svg|text)/i
  /** As browsers write it in styles. */
  const DRAWING_RE = /url\("(data:image\/svg[^"\\]*)"\)/g
  const COSTLY_RE = /url\(|\\|blur\(|drop-shadow\(|dasharray|path\(|(?<!-)column[s-]/i
  /** What stands in them is laid out again and again. */
  const COLUMNS_RE = /^column(?:s|-count|-width)$/
  /** What an animation may make of these is anybody's guess. */
  const NAMING_RE = /^\s*(?:class|(?:xlink:)?href|radius|order|numOctaves)\s*$/
  /** Each shape below an element takes these over from it, and has the latter at each corner. */
  const INHERITED_RE = /^(?:fill|stroke|marker|--)/
  const CORNER_RE = /^(?:marker|--)/
  /** Of an outline or a text; they cost as much as a shape. */
  const LETTERS = 200
  const LENGTHS = ['d', 'points', 'x2', 'y2', 'r', 'width', 'pathLength']

  const root = drawing.cloneNode(true) as Element
  const all = [root, ...root.querySelectorAll('*')]
  const named = new Map<string, Element[]>()
  const rules = new Map<Element, string>()
  const known = new Map<Element, number>()

  const sum = (counts: number[]) => counts.reduce((total, one) => Math.min(total + one, ENDLESS), 0)
  const numbersIn = (text: string | null) =>
    text?.match(/\d*\.?\d+(?:e[+-]?\d+)?/gi)?.map(Number) ?? []

  const withoutPlain = (styles = '') =>
    styles.replace(DRAWING_RE, (url, address) => (paintedAddress(address) === address ? '' : url))

  /** Conditions are taken as met; a selector that isn't made of names and places fits everything. */
  function findAll(selector = ''): Element[] {
    const always = selector.replace(/(^|[\s,>+~])(?::+[\w-]+)+/g, '$1*').replace(/:+[\w-]+/g, '')
    return /^[\w\s.#,>+~*-]+$/.test(always)
      ? [...root.querySelectorAll(`${always}, ${always.toLowerCase()}`)]
      : all
  }

  function readRules(list: CSSRuleList): void {
    for (const { selectorText, style, cssRules, cssText } of Array.from(list) as CSSStyleRule[]) {
      if (cssRules) readRules(cssRules)
      const text = withoutPlain(style?.cssText ?? (cssRules ? '' : cssText))
      if (COSTLY_RE.test(text))
        for (const one of findAll(selectorText)) rules.set(one, `${rules.get(one) ?? ''}${text};`)
    }
  }

  function declarationsOf(element: Element): [property: string, value: string][] {
    const own = withoutPlain((element as Partial<SVGElement>).style?.cssText)
    const styles = `${own};${rules.get(element) ?? ''}`.split(';').map((one) => one.split(/:(.*)/s))
    return [
      ...Array.from(element.attributes, ({ name, value }): [string, string] => [name, value]),
      ...styles.map(([name, value = '']): [string, string] => [name!.trim(), value]),
    ].filter(([name]) => name !== 'style')
  }

  /** An outline that a style gives to a shape counts like one of its own. */
  function takeOutlines(element: Element): void {
    const outlines = declarationsOf(element).flatMap(([name, value]) => (name === 'd' ? value : []))
    if (outlines.length > 0) element.setAttribute('d', outlines.join(' '))
  }

  function lengthOf(element: Element): number {
    if (UNSEEN_RE.test(element.localName)) return 0
    const outline = element.getAttribute('d') ?? element.getAttribute('points') ?? ''
    return element.childElementCount ? 0 : outline.length + element.textContent.length
  }

  function countDashes(element: Element, dashes: string): number {
    const outlines = [element, ...element.querySelectorAll('*')]
    const lengths = outlines.flatMap((one) =>
      LENGTHS.flatMap((name) => numbersIn(one.getAttribute(name))),
    )
    const period = sum(numbersIn(dashes))
    return period && sum(lengths) / period / SLOW
  }

  function countNamed(name: string): number {
    const shapes = named.get(name)?.filter(({ localName }) => !localName.endsWith('Gradient'))
    return Math.max(0, ...(shapes ?? []).map(count))
  }

  function countStyle(element: Element, property: string, value: string, content: number): number {
    if (COLUMNS_RE.test(property)) return content * 2
    // Any shape may take an outline from a variable.
    if (property.startsWith('--') && value.includes('path(')) return ENDLESS
    if (UNTOLD_RE.test(value.replace(/\s/g, ''))) return ENDLESS
    if (property === 'attributeName' && NAMING_RE.test(value)) return ENDLESS
    if (property === 'stroke-dasharray') return countDashes(element, value)
    if (property.endsWith('href') && /^#./.test(value))
      return element.localName === 'a' ? 0 : countNamed(value.slice(1))
    const names = Array.from(value.matchAll(NAME_RE), ([, name]) => countNamed(name!))
    // What an animation changes to may be any of them.
    if (names.length > 0 && /^(?:values|from|to|by)$/.test(property)) return ENDLESS
    const corners = CORNER_RE.test(property) ? numbersIn(element.outerHTML).length : 1
    const times = INHERITED_RE.test(property) ? content * corners : 1
    return sum(names) * times + (value.match(SLOW_STYLE_RE)?.length ?? 0) * SLOW
  }

  function count(element: Element): number {
    const counted = known.get(element)
    if (counted !== undefined) return counted
    // One that names itself, over others or not, isn't painted again.
    known.set(element, 0)
    const reaches = REACHES.flatMap((name) => numbersIn(element.getAttribute(name)))
    const own = SLOW_RE.test(element.localName) ? SLOW * Math.max(1, ...reaches) : 1
    const length = lengthOf(element) / LETTERS
    const content = sum([own, length, ...Array.from(element.children, count)])
    const styles = declarationsOf(element).map(([name, value]) =>
      countStyle(element, name, value, content),
    )
    known.set(element, sum([content, ...styles]))
    return known.get(element)!
  }

  for (const one of all) if (one.id) named.set(one.id, [...(named.get(one.id) ?? []), one])
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(Array.from(root.querySelectorAll('style'), (one) => one.textContent).join('\n'))
  readRules(sheet.cssRules)
  all.forEach(takeOutlines)
  return count(root)
}
