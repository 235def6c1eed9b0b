type Declaration = [property: string, value: string]

/** Rules that depend on more than an element itself count for all. */
const DEPENDENT_RE = /[:&|]/
/** No honest drawing comes near it, and more would take long to count. */
const MAX_REFERENCES = 100_000

function* stylesIn(rules: CSSRuleList): Generator<[selector: string, style: CSSStyleDeclaration]> {
  for (const rule of Array.from(rules)) {
    const { selectorText, style, cssRules } = rule as Partial<CSSStyleRule>
    const isPlain = selectorText && !DEPENDENT_RE.test(selectorText)
    if (style?.cssText.includes('url(')) yield [isPlain ? selectorText : '*', style]
    if (cssRules) yield* stylesIn(cssRules)
  }
}

/**
 * What the style sheets in a drawing paint its shapes with, as far as it has an address; undefined when
 * that is too much to be counted.
 */
export function readStyleReferences(root: ParentNode): Map<Element, Declaration[]> | undefined {
  const found = new Map<Element, Declaration[]>()
  let count = 0
  for (const { textContent } of root.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(textContent ?? '')
    for (const [selector, style] of stylesIn(sheet.cssRules)) {
      const declarations = Array.from(style)
        .map((name): Declaration => [name, style.getPropertyValue(name)])
        .filter(([, value]) => value.includes('url('))
      for (const element of root.querySelectorAll(selector)) {
        if ((count += declarations.length) > MAX_REFERENCES) return undefined
        const known = found.get(element)
        if (known) known.push(...declarations)
        else found.set(element, [...declarations])
      }
    }
  }
  return found
}
