/** Chips stand among the text, and are none of it. */
export const isChip = (node: Node): node is HTMLElement =>
  node instanceof HTMLElement && node.matches('.qf-chip, .skill-chip')

/**
 * Reading drops it, so an editor that holds nothing else counts as empty.
 */
const ZERO_WIDTH_SPACE = '\u200B'

/**
 * A reducer that carries all the text so far, not just this node's, so that a block can see
 * whether a line has already ended. Two divs with a and b give "a\n", then "a\nb\n".
 */
function append(text: string, node: Node): string {
  if (node instanceof Text) return text + node.data.replaceAll(ZERO_WIDTH_SPACE, '')
  if (!(node instanceof Element) || isChip(node)) return text
  if (node.tagName === 'BR') return `${text}\n`
  const inner = [...node.childNodes].reduce(append, text)
  const isBlock = node.tagName === 'DIV' || node.tagName === 'P'
  return isBlock && !inner.endsWith('\n') ? `${inner}\n` : inner
}

export const readEditorText = (editor: HTMLElement): string =>
  [...editor.childNodes].reduce(append, '').replace(/\n+$/, '')

/** The chips stay in front. */
export function writeEditorText(editor: HTMLElement, text: string): void {
  // Strings become text nodes, so "<b>" stays literal. An empty line adds no text: "x\n\n<b>"
  // becomes x, br, br, <b>.
  const lines = text
    ? text
        .split('\n')
        .flatMap((line, index) => [
          ...(index > 0 ? [document.createElement('br')] : []),
          ...(line ? [line] : []),
        ])
    : []
  editor.replaceChildren(...[...editor.childNodes].filter(isChip), ...lines)
}

/** Some editing leaves line breaks behind where nothing is written any more. */
export function clearEmptyMarkup(editor: HTMLElement): void {
  // Blanks alone count as nothing written; with real text the markup is left as it is.
  if (readEditorText(editor).trim()) return
  const nodes = [...editor.childNodes]
  if (!nodes.some(isChip)) return editor.replaceChildren()
  // With a chip present the text nodes are emptied of breaks but kept, since the caret may stand
  // in one of them.
  for (const node of nodes)
    if (node instanceof Text && node.data.includes('\n')) node.data = node.data.replaceAll('\n', '')
  for (const line of editor.querySelectorAll('br')) line.remove()
}
