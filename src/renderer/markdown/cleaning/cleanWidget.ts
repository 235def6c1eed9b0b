import { createCleaner } from './createCleaner'
import { disarmHandlers } from './disarmHandlers'
import { keepLoadable, keepLoadableStyles } from './keepLoadable'

const ADDRESS_ATTRS = ['href', 'xlink:href']

function keepLoadableRules(rules: CSSRuleList): void {
  for (const rule of Array.from(rules)) {
    if ('style' in rule) keepLoadableStyles(rule.style as CSSStyleDeclaration)
    if ('cssRules' in rule) keepLoadableRules(rule.cssRules as CSSRuleList)
  }
}

/** The browser reads the rules, so no spelling hides an address; it takes none that import others. */
function cleanSheet(text: string): string {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(text.replace(/@import[^;]*;?/gi, ''))
  keepLoadableRules(sheet.cssRules)
  return Array.from(sheet.cssRules, (rule) => rule.cssText).join('\n')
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
export const cleanWidget = (markup: string): HTMLElement => clean(disarmHandlers(markup))
