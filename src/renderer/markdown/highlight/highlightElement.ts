import { highlightCode } from './highlightCode'

const LANGUAGE_RE = /(?:^|\s)language-([\w+#-]+)/

/** Colours a `code` element by the language that its class names. */
export async function highlightElement(code: Element): Promise<void> {
  const text = code.textContent ?? ''
  const pieces = await highlightCode(text, LANGUAGE_RE.exec(code.className)?.[1] ?? '')
  if (pieces && code.textContent === text) code.innerHTML = pieces.join('')
}
