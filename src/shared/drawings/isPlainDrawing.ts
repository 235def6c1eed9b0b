/**
 * Whether a page can paint a drawing itself without standing still: some shapes, texts and gradients, and
 * nothing that repeats, filters, masks, dashes or loads. Runs in pages as text, too: it may use nothing
 * from outside its body.
 * @param mayMove takes shapes also with animations and a style sheet
 */
export function isPlainDrawing(drawing: string, mayMove = false): boolean {
  const MAX_LENGTH = 8_000
  /** Groups that are transparent within each other cost without end. */
  const MAX_GROUPS = 30
  const anyOf = (...names: string[]) => new RegExp(`^(?:${names.join('|')})$`)
  const TAGS = anyOf(
    'svg|g|defs|title|desc|path|rect|circle|ellipse|line|polyline|polygon|text|tspan',
    'linearGradient|radialGradient|stop',
    ...(mayMove ? ['animate|animateTransform|animateMotion|set|style'] : []),
  )
  const STYLES = anyOf(
    'color|opacity|display|visibility|(?:fill|clip)-rule|stop-(?:color|opacity)',
    '(?:fill|stroke)(?:-opacity|-width|-linecap|-linejoin|-miterlimit)?',
    'font(?:-family|-size|-weight|-style)?|letter-spacing|text-anchor|(?:dominant|alignment)-baseline',
    'position|left|top|float|overflow|vertical-align|(?:max-|min-)?(?:width|height)',
    '(?:margin|padding|border|outline|background)(?:-[a-z]+)?',
    ...(mayMove ? ['(?:animation|transform|transition)(?:-[a-z-]+)?'] : []),
  )
  const ATTRIBUTES = anyOf(
    'id|class|role|version|xmlns(?::xlink)?|xml:space|(?:aria|data)-[\\w-]+|viewBox|preserveAspectRatio',
    'width|height|[xy][12]?|d[xy]?|[cr][xy]?|f[xy]|points|offset|transform|gradient[A-Z]\\w+|spreadMethod',
    ...(mayMove
      ? ['type|from|to|by|values|dur|begin|end|repeat[CD]\\w+|calcMode|key[TS]\\w+|additive']
      : []),
  )

  /** Of what has an address only gradients are left, but escapes could spell anything. */
  const mayLoad = (value: string) => /url\((?!["']?#)|[\\&]/i.test(value)
  const isStylePlain = (style: string) =>
    !style.trim() || STYLES.test(style.slice(0, style.indexOf(':')).trim())

  function isAttributePlain([, name, quoted]: RegExpMatchArray): boolean {
    const value = quoted!.slice(1, -1).replace(/&(?:quot|apos|amp|#39);/g, "'")
    if (value === '' || value === 'none') return true
    if (mayLoad(value)) return false
    if (name === 'style') return value.split(';').every(isStylePlain)
    const changed = name === 'attributeName' ? value : name!
    return STYLES.test(changed) || ATTRIBUTES.test(changed)
  }

  function isTagPlain(name: string, attributes: string): boolean {
    const found = [...attributes.matchAll(/([\w:-]+)\s*=\s*("[^"]*"|'[^']*')/g)]
    return TAGS.test(name) && found.every(isAttributePlain)
  }

  /** Each piece ends with what tells a selector from a declaration. */
  function isSheetPlain(sheet: string): boolean {
    const pieces = sheet.replace(/\/\*[\s\S]*?\*\//g, '').match(/[^{};]*[{};]?/g) ?? []
    return (
      !mayLoad(sheet) &&
      pieces.every((piece) =>
        piece.endsWith('{')
          ? !/^\s*@(?!keyframes|media)/.test(piece)
          : isStylePlain(piece.replace(/[};]$/, '')),
      )
    )
  }

  // Signs of control would switch to another encoding in some.
  if (drawing.length > MAX_LENGTH || /[^\t\n\r -\uffff]/.test(drawing)) return false
  const groups = drawing.match(/<(?:svg|g)\b/g) ?? []
  if (groups.length > MAX_GROUPS && /(?<!-)opacity/.test(drawing)) return false
  const sheets = Array.from(drawing.matchAll(/<style[^>]*>([^<]*)/g), ([, sheet]) => sheet!)
  const rest = drawing
    .replace(/<\?xml[^>]*\?>|<!DOCTYPE[^>[]*>|<!--[\s\S]*?-->/g, '')
    .replace(
      /<\/?([\w:-]+)((?:\s+[\w:-]+\s*=\s*(?:"[^"<]*"|'[^'<]*'))*)\s*\/?>/g,
      (tag, name: string, attributes: string) => (isTagPlain(name, attributes) ? '' : tag),
    )
  return !rest.includes('<') && sheets.every(isSheetPlain)
}
