/*
 * Draws the header and an empty source view first, then fills that view from the stream of text,
 * coloured by the extension of the path.
 */
import { element } from '../../../ui/element'
import { getExtFromPath } from '../fileKinds'
import { drawPreview } from '../frame/header'
import { createSourceView, fillSourceView } from '../text/sourceView'
import { indentJson } from './indentJson'
import { extToHljsLang } from './languages'

async function* indented(content: AsyncIterable<string>): AsyncGenerator<string> {
  // JSON can be checked and laid out just as a whole, so this gathers every part and yields one;
  // other languages pass through part by part.
  let text = ''
  for await (const part of content) text += part
  yield indentJson(text)
}

/** Shows source text with its colours and line numbers. */
export async function renderPreviewCode(
  container: Element,
  path: string,
  content: AsyncIterable<string>,
): Promise<void> {
  const ext = getExtFromPath(path)
  const view = createSourceView()
  const body = element('div', 'task-space__preview-body is-code', {}, view)
  drawPreview(container, path, [body], { wrapToggle: true })
  await fillSourceView(view, ext === 'json' ? indented(content) : content, extToHljsLang(ext))
}
