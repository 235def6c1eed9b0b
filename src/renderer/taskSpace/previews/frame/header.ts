import { i18n, t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import { displayFileName } from '../../opening/paths'
import { panel } from '../panel'
import type { PreviewState } from '../types'
import { actionButton, previewPrimaryAction } from './primaryAction'

interface HeaderOptions {
  /** For texts that can show their lines whole; these start wrapped. */
  wrapToggle?: boolean
}

export const containerTaskId = (container: Element): string | undefined =>
  panel().findState(container)?.taskId

function wrapButton(): HTMLElement {
  const button = actionButton('toggle-wrap', t('taskSpace.wordWrapOn'), symbol('wrap_text'))
  button.classList.add('is-active')
  return button
}

function copyNote(copiedAt: number): HTMLElement {
  const time = new Date(copiedAt).toLocaleString(i18n.global.locale.value, {
    dateStyle: 'medium',
    timeStyle: 'short',
  })
  const hint = { title: t('taskSpace.copyHint') }
  return element('span', 'task-space__preview-copy', hint, t('taskSpace.copyFrom', { time }))
}

/** Tells whoever reads a copy that it is one, also where the header is drawn already. */
export function noteCopy(state: PreviewState, copiedAt: number): void {
  state.copiedAt = copiedAt
  const name = state.previewEl?.querySelector('.task-space__preview-name')
  name?.parentElement!.querySelector('.task-space__preview-copy')?.remove()
  name?.after(copyNote(copiedAt))
}

/** Stands above every file that the panel shows. */
function renderPreviewHeader(
  path: string,
  container: Element,
  { wrapToggle = false }: HeaderOptions = {},
): HTMLElement {
  const name = displayFileName(path)
  const copiedAt = panel().findState(container)?.copiedAt
  return element(
    'div',
    'task-space__preview-header',
    {},
    element('span', 'task-space__preview-name', { title: name }, name),
    ...(copiedAt ? [copyNote(copiedAt)] : []),
    ...(wrapToggle ? [wrapButton()] : []),
    actionButton(
      'refresh-preview',
      t('taskSpace.regenerate'),
      panel().navIcon('refresh', 'refresh'),
    ),
    previewPrimaryAction(path, containerTaskId(container)),
  )
}

/** Replaces what the pane shows: the header, and a body with its own scroll bar. */
export function drawPreview(
  container: Element,
  path: string,
  body: (Node | string)[],
  options?: HeaderOptions,
): void {
  container.replaceChildren(renderPreviewHeader(path, container, options), ...body)
}
