import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { loadingNotice, MISSING_TEXT, renderPreviewError } from '../frame/states'

const FAILED = 'failed'

/** The same picture stays in place, so that opening it again never flickers. */
const isShown = (container: Element, address: string) => {
  const shown = container.querySelector<HTMLImageElement>('.task-space__preview-image')
  return shown?.dataset.address === address && shown.dataset.state !== FAILED
}

/** @param onFailure looks for the picture elsewhere; without it the failure is shown */
export function renderPreviewImage(
  container: Element,
  path: string,
  address: string,
  onFailure?: () => void,
): void {
  if (isShown(container, address)) return
  const overlay = loadingNotice()
  const image = element('img', 'task-space__preview-image', { alt: path, hidden: '' })
  image.dataset.address = address
  const show = () => {
    overlay.remove()
    image.hidden = false
  }
  image.addEventListener('load', show)
  image.addEventListener('error', () => {
    if (!image.isConnected) return
    if (onFailure) return onFailure()
    image.dataset.state = FAILED
    renderPreviewError(container, path, MISSING_TEXT)
  })
  const body = element('div', 'task-space__preview-body is-image', {}, overlay, image)
  drawPreview(container, path, [body])
  image.src = address
  if (image.complete && image.naturalWidth > 0) show()
}
