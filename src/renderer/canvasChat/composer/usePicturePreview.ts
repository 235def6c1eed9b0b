/*
 * Opens a large picture for chips marked data-previewable. One handler on a common ancestor is
 * enough: it sets up the hover card for a chip when the pointer first reaches it, so chips drawn
 * later need no registration.
 */
import { onBeforeUnmount } from 'vue'
import type { Ref } from 'vue'
import { element } from '../../ui/element'
import { createHoverCard } from '../../ui/hoverCard/createHoverCard'
import type { LearningInputAttachment } from '../workspace/types'
import { resolvePreviewSrc } from './attachments/previewSource'

/** Shows a picture's chip large while the pointer is on it. */
export function usePicturePreview(attachments: Readonly<Ref<LearningInputAttachment[]>>) {
  const card = createHoverCard()
  // Keeps a chip from being set up again at each pointerover, and holds no chip in memory once it
  // is gone from the page.
  const served = new WeakSet<Element>()
  onBeforeUnmount(card.hide)

  function pictureOf(chip: HTMLElement): HTMLElement | undefined {
    // Finds the attachment through the chip's data-att-id in the current list; without a match or
    // a source there is no picture.
    const attachment = attachments.value.find(({ id }) => id === chip.dataset.attId)
    const src = attachment && resolvePreviewSrc(attachment)
    if (!src) return undefined
    return element('img', 'qf-preview', { src, alt: attachment.name, draggable: 'false' })
  }

  return {
    hide: card.hide,
    onPointerOver({ target }: Event): void {
      const chip = (target as Element).closest<HTMLElement>('[data-previewable]')
      if (!chip || served.has(chip)) return
      served.add(chip)
      card.openFor(chip, () => pictureOf(chip))
      // The pointer is there already.
      chip.dispatchEvent(new PointerEvent('pointerenter'))
    },
  }
}
