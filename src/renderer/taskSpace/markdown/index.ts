/*
 * Puts the Markdown functions on window and binds the delegates for copying code and clicking
 * links. Both happen as a side effect of importing the module, so page code can use the globals
 * only after it has run.
 */
import { highlightElement } from '../../markdown/highlight/highlightElement'
import { bindCodeCopyDelegate, bindLinkClickDelegate } from './clicks/bindDelegates'
import { copyCode } from './clicks/copyCode'
import { enhanceRenderedMarkdown } from './enhancing/enhanceRenderedMarkdown'
import { renderMathIn } from './formulas/renderMathIn'
import { parseInPieces } from './parsing/parseInPieces'
import { parseMarkdown } from './parsing/parseMarkdown'

/** For page code that can't import this module. */
const GLOBALS = {
  __sdxParseMarkdown: parseMarkdown,
  __sdxDeferredHighlight: highlightElement,
  renderMathIn,
  enhanceRenderedMarkdown,
  copyCode,
}

declare global {
  // Partial, because the names are undefined until the assignment below has run.
  interface Window extends Partial<typeof GLOBALS> {}
}

Object.assign(window, GLOBALS)
bindCodeCopyDelegate()
bindLinkClickDelegate()

export { copyCodeOnClick } from './clicks/copyCode'
export { tryRenderMermaidBlock } from './diagrams/tryRenderMermaidBlock'
export { parseInPieces, renderMathIn }
