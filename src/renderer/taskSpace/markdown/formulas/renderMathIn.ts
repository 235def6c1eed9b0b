/*
 * Collects the text nodes that may hold formulas, swaps each formula for a span that shows its
 * source, and starts typesetting the spans. The nodes are replaced before the first await, so the
 * caller finds the spans in place as soon as the call returns. The promise settles once every
 * formula is set or has failed.
 */
import { typesetFormula } from '../../../markdown/formulas/typesetFormula'
import type { EquationCount } from '../../../markdown/formulas/typesetFormula'
import { element } from '../../../ui/element'
import { findFormulas } from './findFormulas'

const SKIPPED = 'script, noscript, style, textarea, pre, code, .no-math, .chat-md__inline-code'

function findTexts(root: ParentNode): Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  // The nodes are gathered before the first is replaced, since taking the walker's current node
  // out of the tree would cut the walk short.
  while (walker.nextNode()) {
    const text = walker.currentNode as Text
    if (/[$\\]/.test(text.data) && !text.parentElement?.closest(SKIPPED)) texts.push(text)
  }
  return texts
}

async function typeset(place: HTMLElement, source: string, equations: EquationCount) {
  try {
    place.innerHTML = await typesetFormula(source, equations)
    // A formula that is set holds its source no more, so a second pass leaves it alone.
    place.classList.add('no-math')
  } catch (error) {
    // The error ends here, so a formula that fails keeps its source and Promise.all still waits
    // for the others.
    window.log?.(`[Markdown] 公式以源码形式展示: ${error}`)
  }
}

/** Sets the formulas in an element's texts. Each shows as its source until then. */
export async function renderMathIn(
  root?: ParentNode | null,
  equations: EquationCount = { count: 0 },
): Promise<void> {
  const results: Promise<void>[] = []
  for (const node of root ? findTexts(root) : []) {
    const text = node.data
    const spans = findFormulas(text)
    if (spans.length === 0) continue
    const parts: (Node | string)[] = []
    let position = 0
    for (const { start, end } of spans) {
      const source = text.slice(start, end)
      const isDisplayed = /^(?:\$\$|\\\[)/.test(source)
      const place = element('span', `md-formula ${isDisplayed ? 'is-displayed' : ''}`, {}, source)
      parts.push(text.slice(position, start), place)
      position = end
      // Not awaited here: the calls begin in document order and share one count object.
      results.push(typeset(place, source, equations))
    }
    // For "a $x$ b" this puts "a ", the span and " b" in place of the node.
    node.replaceWith(...parts, text.slice(position))
  }
  await Promise.all(results)
}
