/*
 * Picks a renderer by the file's name. Plain text and code go to theirs as a stream from
 * `openText`, while HTML and Markdown are first read to the end. Either way, another file opened
 * in the meantime stops the drawing.
 */
import { isCodeFile, isHtmlFile, isMarkdownFile } from '../fileKinds'
import { isStale } from '../panel'
import { openText, readText } from '../source/openText'
import type { PreviewState } from '../types'
import { renderPreviewText } from './renderPreviewText'

/** Draws a text as what its name says that it is. */
export async function showTextFile(
  state: PreviewState,
  pane: HTMLElement,
  path: string,
): Promise<void> {
  const isPage = isHtmlFile(path)
  if (!isPage && !isMarkdownFile(path)) {
    const isWanted = () => !isStale(state, path)
    if (!isCodeFile(path)) return renderPreviewText(pane, path, openText(state, path), isWanted)
    const { renderPreviewCode } = await import('../code/renderPreviewCode')
    return isWanted() ? renderPreviewCode(pane, path, openText(state, path)) : undefined
  }
  const [text, { renderPreviewHtml }, { renderPreviewMarkdown }] = await Promise.all([
    readText(state, path),
    import('../html/renderPreviewHtml'),
    import('../markdown/renderPreviewMarkdown'),
  ])
  // Reading the text and loading both modules takes time; drawing for a file left meanwhile would
  // replace the newer one.
  if (isStale(state, path)) return
  // Nothing lies beside a copy that it could load.
  const taskId = state.copiedAt ? undefined : state.taskId
  if (isPage) return renderPreviewHtml(pane, path, text, taskId)
  return renderPreviewMarkdown(pane, path, text)
}
