import { paintStyles } from '../drawings/styleAddresses'
import { createCleaner } from './createCleaner'
import { disarmHandlers } from './disarmHandlers'
import { keepLoadable, keepLoadableStyles } from './keepLoadable'

const ADDRESS_ATTRS = ['href', 'xlink:href']

/** For these, the browser looks through the whole drawing again and again. */
const isSlow = ({ selectorText, start, end }: Partial<CSSStyleRule & CSSScopeRule>) =>
  [selectorText, start, end].some((selector) => selector?.includes(':has('))

/** The page is light on every system. */
const isForDark = (rule: CSSRule) =>
  rule instanceof CSSMediaRule && /prefers-color-scheme:\s*dark/.test(rule.media.mediaText)

function cleanRules(parent: CSSStyleSheet | CSSGroupingRule): void {
  for (const [index, rule] of Array.from(
    parent.cssRules,
    (rule, index) => [index, rule] as const,
  ).reverse()) {
    if (isSlow(rule) || isForDark(rule)) {
      parent.deleteRule(index)
      continue
    }
    if ('style' in rule) keepLoadableStyles(rule.style as CSSStyleDeclaration)
    if ('cssRules' in rule) cleanRules(rule as CSSGroupingRule)
  }
}

/** The browser reads the rules, so no spelling hides an address; it takes none that import others. */
function cleanSheet(text: string): string {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(text.replace(/@import[^;]*;?/gi, ''))
  cleanRules(sheet)
  const rules = Array.from(sheet.cssRules, (rule) => rule.cssText).join('\n')
  // Variables mostly stand there, but no element of a shadow root is the document's.
  return rules.replace(/:root(?= \{)/g, ':root, :host')
}

const clean = createCleaner(
  {
    USE_PROFILES: { html: true, svg: true, svgFilters: true },
    ADD_TAGS: ['use', 'foreignObject', 'animate', 'animateTransform', 'animateMotion'],
    ADD_ATTR: ['xlink:href'],
    FORBID_TAGS: ['a', 'input', 'audio', 'video'],
    HTML_INTEGRATION_POINTS: { foreignobject: true },
  },
  (element) => {
    const isStyle = element.localName === 'style'
    if (isStyle) element.textContent = cleanSheet(element.textContent ?? '')
    else if (ADDRESS_ATTRS.includes(element.getAttribute('attributeName') ?? '')) element.remove()
    else keepLoadable(element)
  },
)

/** For a drawing that stands in a shadow root, where its styles keep to themselves. */
export function cleanWidget(markup: string): HTMLElement {
  const tree = clean(disarmHandlers(markup))
  paintStyles(tree)
  return tree
}
