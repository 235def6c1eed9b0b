import { t } from '../../../i18n'

/** Between lines that break anywhere and lines that run on beside their numbers. */
export function togglePreviewWrap(area: Element | null): void {
  const wrapper = area?.querySelector('.task-space__preview-code-wrap')
  if (!area || !wrapper) return
  const isWrapped = wrapper.classList.toggle('is-wrap')
  const button = area.querySelector('[data-action="toggle-wrap"]')
  const label = t(isWrapped ? 'taskSpace.wordWrapOn' : 'taskSpace.wordWrap')
  button?.classList.toggle('is-active', isWrapped)
  button?.setAttribute('title', label)
  button?.setAttribute('aria-label', label)
}
