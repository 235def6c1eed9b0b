import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import { buildTaskFileUrl } from '../addresses'
import { drawPreview } from '../frame/header'
import { panel } from '../panel'
import { createSourceView, fillSourceView } from '../text/sourceView'
import { checkHtmlSyntax } from './checkHtmlSyntax'
import { registerIframeNavContext } from './pageMessages'
import { renderHtmlIssuesBanner } from './renderHtmlIssuesBanner'
import './previewHtml.css'

const MODES = { preview: ['visibility', 'htmlPreview'], source: ['code', 'htmlSource'] } as const
type Mode = keyof typeof MODES

function modeBar(show: (mode: Mode) => void): HTMLElement {
  const buttons = Object.entries(MODES).map(([mode, [icon, key]]) => {
    const attributes = { type: 'button', 'data-mode': mode }
    const label = t(`taskSpace.${key}`)
    return element('button', 'task-space__preview-html-tab', attributes, symbol(icon), label)
  })
  const choose = (chosen: Element) => {
    for (const button of buttons) {
      button.classList.toggle('is-active', button === chosen)
      button.setAttribute('aria-pressed', String(button === chosen))
    }
    show(chosen.getAttribute('data-mode') as Mode)
  }
  for (const button of buttons) button.addEventListener('click', () => choose(button))
  choose(buttons[0]!)
  return element('div', 'task-space__preview-html-bar', {}, ...buttons)
}

/**
 * Shows a web page in a frame with an origin of its own, and its source beside.
 * @param taskId whose files the page finds beside it; without it, the page stands for itself and runs nothing
 */
export async function renderPreviewHtml(
  container: Element,
  path: string,
  content: string,
  taskId?: string,
): Promise<void> {
  const frame = element('iframe', 'task-space__preview-frame', { title: path })
  const view = createSourceView()
  const page = element(
    'div',
    'task-space__preview-body is-frame',
    { 'data-role': 'html-preview' },
    frame,
  )
  const source = element(
    'div',
    'task-space__preview-body is-code',
    { 'data-role': 'html-source' },
    view,
  )
  const bar = modeBar((mode) => {
    page.hidden = mode !== 'preview'
    source.hidden = mode !== 'source'
  })
  const banner = renderHtmlIssuesBanner(checkHtmlSyntax(content))
  drawPreview(container, path, [...banner, bar, page, source], { wrapToggle: true })
  frame.setAttribute('sandbox', taskId === undefined ? '' : 'allow-scripts allow-same-origin')
  if (taskId === undefined) frame.srcdoc = content
  else frame.src = buildTaskFileUrl(taskId, path)
  const state = panel().findState(container)
  if (state) registerIframeNavContext(frame, state, path)
  await fillSourceView(view, [content], 'xml')
}
