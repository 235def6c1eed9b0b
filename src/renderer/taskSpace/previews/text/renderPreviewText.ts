import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { copyAsWritten } from './copyAsWritten'
import { createPacer } from './createPacer'
import { cutIntoPieces } from './cutIntoPieces'
import type { TextParts } from './cutIntoPieces'

/**
 * Shows a text as it stands, piece after piece, for the browser to lay out what is in view.
 * @param isWanted false once another file was opened, whose place a text that is read slowly must not take
 */
export async function renderPreviewText(
  container: Element,
  path: string,
  content: TextParts,
  isWanted = () => true,
): Promise<void> {
  const text = element('pre', 'task-space__preview-text', { tabindex: '0' })
  copyAsWritten(text)
  const pace = createPacer()
  for await (const piece of cutIntoPieces(content)) {
    if (!text.isConnected) {
      if (text.childElementCount > 0 || !isWanted()) return
      drawPreview(container, path, [element('div', 'task-space__preview-body', {}, text)])
    }
    text.append(element('div', 'task-space__text-piece', {}, piece))
    await pace()
  }
}
