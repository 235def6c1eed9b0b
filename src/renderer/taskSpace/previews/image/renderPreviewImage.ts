import { element } from '../../../ui/element'
import { getExtFromPath } from '../fileKinds'
import { drawPreview } from '../frame/header'
import { renderPreviewBinary, UNREADABLE } from '../frame/binaryCard'
import { loadingNotice, MISSING_TEXT, renderPreviewError } from '../frame/states'
import { repairDrawing } from './repairDrawing'

/** A picture that can't be drawn may be gone, or damaged. */
const isThere = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** @param onMissing looks for the picture elsewhere */
export function renderPreviewImage(
  container: Element,
  path: string,
  address: string,
  onMissing?: () => void,
): void {
  const shown = container.querySelector<HTMLImageElement>('.task-space__preview-image')
  if (shown?.dataset.address === address) return
  // A picture that was written again stays until it can be replaced, so that nothing flickers.
  const overlay = shown?.alt === path && !shown.hidden ? shown : loadingNotice()
  const image = element('img', 'task-space__preview-image', { alt: path, hidden: '' })
  image.dataset.address = address
  const show = () => {
    overlay.remove()
    image.hidden = false
  }
  image.addEventListener('load', show)
  image.addEventListener('error', async () => {
    const repaired =
      image.src === address && getExtFromPath(path) === 'svg'
        ? await repairDrawing(address)
        : undefined
    if (!image.isConnected) return
    if (repaired) return void (image.src = repaired)
    const isDamaged = await isThere(address)
    if (!image.isConnected) return
    const ext = getExtFromPath(path)
    if (isDamaged) renderPreviewBinary(container, path, { ext, error: UNREADABLE })
    else if (onMissing) onMissing()
    else renderPreviewError(container, path, MISSING_TEXT)
  })
  const body = element('div', 'task-space__preview-body is-image', {}, overlay, image)
  drawPreview(container, path, [body])
  image.src = address
  if (image.complete && image.naturalWidth > 0) show()
}
