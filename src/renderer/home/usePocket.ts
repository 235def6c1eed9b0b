import { watch } from 'vue'
import type { Ref } from 'vue'
import type { ComposerInputHandle } from '../composer'
import { writePocketDrag } from '../pocket/pocketDrag'
import type { InspirationImage, PocketHandle } from '../pocket/types'
import { reportBusiness } from '../reporting/bizTracker'

/** Brings pictures from the pocket into the composer, and tells the pocket which ones are there. */
export function usePocket(
  pocket: Readonly<Ref<PocketHandle | null>>,
  composer: Readonly<Ref<ComposerInputHandle | null>>,
) {
  watch(
    () => composer.value?.heldInspirations ?? [],
    (ids) => pocket.value?.markAdded(ids),
    { flush: 'post' },
  )

  return {
    take: (image: InspirationImage) => void composer.value!.addInspiration(image),
    drag(image: InspirationImage, data: DataTransfer | null): void {
      writePocketDrag(image, data)
      reportBusiness({ name: 'inspiration_drag_image', image_id: String(image.image_id) })
    },
  }
}
