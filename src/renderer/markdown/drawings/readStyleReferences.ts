type Declaration = [property: string, value: string]

/** Rules that depend on more than an element itself count for all. */
const DEPENDENT_RE = /[:&]/

function* stylesIn(rules: CSSRuleList): Generator<[selector: string, style: CSSStyleDeclaration]> {
  for (const rule of Array.from(rules)) {
    const { selectorText, style, cssRules } = rule as Partial<CSSStyleRule>
    const isPlain = selectorText && !DEPENDENT_RE.test(selectorText)
    if (style?.cssText.includes('url(')) yield [isPlain ? selectorText : '*', style]
    if (cssRules) yield* stylesIn(cssRules)
  }
}

/** What the style sheets in a drawing paint its shapes with, as far as it has an address. */
export function readStyleReferences(root: ParentNode): Map<Element, Declaration[]> {
  const found = new Map<Element, Declaration[]>()
  for (const { textContent } of root.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(textContent ?? '')
    for (const [selector, style] of stylesIn(sheet.cssRules)) {
      const declarations = Array.from(style)
        .map((name): Declaration => [name, style.getPropertyValue(name)])
        .filter(([, value]) => value.includes('url('))
      for (const element of root.querySelectorAll(selector))
        found.set(element, [...(found.get(element) ?? []), ...declarations])
    }
  }
  return found
}
