const VAR_RE = /var\(\s*(--[a-zA-Z0-9_-]+)/g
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

const collectSvgVarNames = (svg: string): string[] => [
  ...new Set([...svg.matchAll(VAR_RE)].map(([, name]) => name!)),
]

function valueOnPage(name: string): string | undefined {
  const values = [document.documentElement, document.body].map((element) =>
    getComputedStyle(element).getPropertyValue(name).trim(),
  )
  return values.find((value) => value && !value.includes('var('))
}

/** A drawing that becomes a picture no longer sees the page's variables, so it takes them along. */
export function injectThemeVarsToSvg(svg: string): string {
  const names = collectSvgVarNames(svg)
  if (names.length === 0) return svg
  const values = names.map(
    (name) => `${name}: ${valueOnPage(name) ?? fallbackColorForVarName(name)}`,
  )
  const declarations = values.join('; ').replace(/["']/g, '')
  return svg.replace(OPENING_TAG_RE, (_, attributes: string, end: string) => {
    const themed = STYLE_RE.test(attributes)
      ? attributes.replace(STYLE_RE, `$1$2$3; ${declarations}$2`)
      : `${attributes} style="${declarations}"`
    return `<svg${themed}${end}>`
  })
}
