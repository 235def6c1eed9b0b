import { h } from 'vue'
import type { VNode } from 'vue'
import CodeBlock from '../code/CodeBlock.vue'
import { svgAddress } from '../images/base64'
import { injectThemeVarsToSvg } from '../images/svgThemeVars'
import { unsealAll } from '../parser/sealedText'
import { drawImage } from './drawImage'

const DRAWING_RE = /<svg[\s>][\s\S]*<\/svg\s*>\s*$/i
const PREFIX = 'language-'

const drawCodeText = (language: string, code: string) => {
  const svg =
    !language || language.toLowerCase().includes('svg') ? DRAWING_RE.exec(code)?.[0] : undefined
  return svg ? drawImage(svgAddress(injectThemeVarsToSvg(svg))) : h(CodeBlock, { language, code })
}

/** A code block gets a header and a window; preformatted text without code stays as it is. */
export function drawCode(pre: Element): VNode | undefined {
  const code = pre.firstElementChild
  if (code?.localName !== 'code' || pre.childNodes.length !== 1) return
  const language = [...code.classList].find((name) => name.startsWith(PREFIX)) ?? PREFIX
  return drawCodeText(language.slice(PREFIX.length), unsealAll(code.textContent ?? ''))
}
