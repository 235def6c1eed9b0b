const VAR_RE = /var\(\s*(--[a-zA-Z0-9_-]+)\s*(,?)/g
/** Those of shapes, which are black without a colour. */
const PAINT_RE = /(?:fill|stroke|stop-color)(?:="|: ?)var\(\s*(--[a-zA-Z0-9_-]+)\s*(,?)/g
const OPENING_TAG_RE = /<svg\b([^>]*?)(\/?)>/i
const STYLE_RE = /(\sstyle\s*=\s*)(["'])(.*?)\2/is

const FALLBACK_COLORS: [words: RegExp, color: string][] = [
  [/success/, '#00d68f'],
  [/warning/, '#ffb800'],
  [/error|danger/, '#ff5252'],
  [/info/, '#45b7d1'],
  [/text|fg|foreground/, '#000714'],
  [/accent/, '#6c5ce7'],
  [/border/, '#ECEDF2'],
  [/bg|background|surface/, '#F4F7FF'],
]

const fallbackColorForVarName = (name: string): string =>
  FALLBACK_COLORS.find(([words]) => words.test(name.toLowerCase()))?.[1] ?? '#348BFF'

function valueOnPage(name: string): string | undefined {
  const values = [document.documentElement, document.body].map((element) =>
    getComputedStyle(element).getPropertyValue(name).trim(),
  )
  return values.find((value) => value && !value.includes('var('))
}

/** Letters and colour of the page, for what the drawing leaves open. */
const inheritedAttributes = (given: string): string =>
  ['color', 'font-family', 'font-size']
    .filter((name) => !new RegExp(`\\s${name}\\s*=`).test(given))
    .map((name) => [name, getComputedStyle(document.body).getPropertyValue(name)])
    .map(([name, value]) => (value ? ` ${name}="${value.replace(/"/g, "'")}"` : ''))
    .join('')

/** What stands in the page's place for each variable that a drawing leaves open. */
function openVariables(svg: string, variables = VAR_RE): string[] {
  const found = new Map(
    [...svg.matchAll(variables)].map(([, name, comma]) => [name!, comma !== '']),
  )
  return Array.from(found, ([name, hasOwnValue]) => {
    if (new RegExp(`${name}\\s*:`).test(svg)) return ''
    const value = valueOnPage(name) ?? (hasOwnValue ? '' : fallbackColorForVarName(name))
    return value && `${name}: ${value}`
  }).filter(Boolean)
}

/** Colours for shapes that the page shows itself. */
export const openPaints = (markup: string): string => openVariables(markup, PAINT_RE).join('; ')

/** A drawing that becomes a picture no longer sees the page's styles, so it takes them along. */
export function injectThemeVarsToSvg(svg: string): string {
  const declarations = openVariables(svg).join('; ').replace(/["']/g, '')
  return svg.replace(OPENING_TAG_RE, (_, attributes: string, end: string) => {
    const inherited = inheritedAttributes(attributes)
    if (!declarations) return `<svg${attributes}${inherited}${end}>`
    const themed = STYLE_RE.test(attributes)
      ? attributes.replace(STYLE_RE, `$1$2$3; ${declarations}$2`)
      : `${attributes} style="${declarations}"`
    return `<svg${themed}${inherited}${end}>`
  })
}
