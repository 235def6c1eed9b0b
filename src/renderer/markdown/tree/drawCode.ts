import { h } from 'vue'
import type { VNode } from 'vue'
import CodeBlock from '../code/CodeBlock.vue'

const PREFIX = 'language-'

/** A code block gets a header and a window; preformatted text without code stays as it is. */
export function drawCode(pre: Element): VNode | undefined {
  const code = pre.firstElementChild
  if (code?.localName !== 'code' || pre.childNodes.length !== 1) return
  const language = [...code.classList].find((name) => name.startsWith(PREFIX)) ?? PREFIX
  return h(CodeBlock, { language: language.slice(PREFIX.length), code: code.textContent ?? '' })
}
