import { extractInvokeBlocks } from '../../../markdown/invokeBlocks'
import type { InvokeBlock } from '../../../markdown/invokeBlocks'
import type { TextBlockRecord } from '../../chatTurn'

const OPENING = '<invoke'
const CLOSING = '</invoke>'

interface Search {
  /** The last characters, in which a mark may have begun. */
  recent: string
  /** The text from an opening on whose end has not come yet. */
  open?: string
}

/**
 * Cuts complete invocations out of a text while it streams. Only what is new is looked at, so that a
 * piece costs the same in a long text as in a short one.
 */
export function createInvokeSearch() {
  const searches = new WeakMap<TextBlockRecord, Search>()

  return function takeInvokes(block: TextBlockRecord, piece: string): InvokeBlock[] {
    const search = searches.get(block) ?? { recent: '' }
    searches.set(block, search)
    const recent = search.recent + piece
    search.recent = recent.slice(1 - CLOSING.length)
    if (search.open !== undefined) search.open += piece
    else if (recent.includes(OPENING)) search.open = recent.slice(recent.indexOf(OPENING))
    if (search.open === undefined || !recent.includes(CLOSING)) return []

    const { cleanedText, invokes } = extractInvokeBlocks(search.open)
    const complete = invokes.filter((invoke) => invoke.complete)
    if (complete.length) block.content = block.content.slice(0, -search.open.length) + cleanedText
    const next = cleanedText.indexOf(OPENING, cleanedText.lastIndexOf(CLOSING) + 1)
    search.open = next < 0 ? undefined : cleanedText.slice(next)
    return complete
  }
}
