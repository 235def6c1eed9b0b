/*
 * Places pocket pictures on the board as image cards and keeps the pocket informed of which ones
 * the board holds. Both add and drop end in place, which takes a title from the detail cache or,
 * lacking one, has it looked up once the card is there. Details live in the pocket's cache while
 * there is a pocket, otherwise in a map of this composable.
 */
import { computed, shallowReactive, watch } from 'vue'
import type { Ref } from 'vue'
import { SOURCE_LABEL_POCKET } from '../../canvasData/cards/sourceLabels'
import { getInspirationImageDetail } from '../../pocket/backend/inspirationImages'
import { hasInspirationToken } from '../../pocket/backend/inspirationToken'
import type { InspirationImage, PocketDetails, PocketHandle } from '../../pocket/types'
import type { EditorBoard, Point } from '../editor/types'
import { saveCard } from '../cards/frame/saveCard'
import { shift, viewCentre } from './boardPlaces'
import { placeCard } from './placeCard'

const WIDTH = 200
/** So that several pictures in a row don't hide each other. */
const SPREAD = 50

/** Pictures that the user saved elsewhere, and what the pocket knows of them. */
export function usePocketCards(board: EditorBoard, pocket: Readonly<Ref<PocketHandle | null>>) {
  const ownDetails: PocketDetails = shallowReactive(new Map())
  const details = () => pocket.value?.getDetailCache() ?? ownDetails

  // The id may stand on the card or in its meta. A card without one gives NaN, which becomes an
  // empty list and drops out of flatMap; "17" counts as 17.
  const held = computed(() =>
    board.nodes.value.flatMap(({ data }) => Number(data.image_id ?? data.meta?.image_id) || []),
  )
  // The pocket is watched too, so that one which appears later also learns what is on the board.
  watch([held, pocket], () => pocket.value?.markAdded(held.value))

  async function findDetail(id: number) {
    const known = details().get(id)
    if (known) return known
    // A failed request counts as not found and isn't cached, so a later call asks again.
    const found = await getInspirationImageDetail(id).catch(() => undefined)
    if (found) details().set(id, found)
    return found
  }

  /** What the picture is called may be known only after it was put on the board. */
  async function name(id: string, imageId: number): Promise<void> {
    const title = (await findDetail(imageId))?.design_summary?.title
    const card = board.findNode(id)
    const isBeingNamed = card?.id === board.cardInUse.value?.id
    // The user may have acted while the detail was on its way: a card that is gone, has a label by
    // now or is in use stays untouched.
    if (!title || card?.data.label !== '' || isBeingNamed) return
    board.updateNodeData(id, { label: title, title })
    saveCard(board, id, { title })
  }

  function place({ image_id, image_url }: InspirationImage, position: Point): void {
    const title = details().get(image_id)?.design_summary?.title ?? ''
    const temporaryId = `pocket-${image_id}-${Date.now()}`
    const source = { source_label: SOURCE_LABEL_POCKET, image_id, image_url }
    board.deselect()
    placeCard(board, {
      temporaryId,
      type: 'image',
      position,
      width: WIDTH,
      data: { label: title, title, ...source },
      record: { node_type: 'image', title, image_url, scale: 1, meta: source },
    })
    if (!title) void name(temporaryId, image_id)
  }

  return {
    details,
    /** Those of the pictures on a board that has just been opened. */
    async readDetails(): Promise<void> {
      if (!(await hasInspirationToken())) return
      for (const { data } of board.nodes.value)
        if (data.source_label === SOURCE_LABEL_POCKET && data.image_id)
          void findDetail(data.image_id)
    },
    /** The pocket has marked the picture as added already. */
    add(image: InspirationImage): void {
      if (!board.canAddCards()) return pocket.value?.clearImageAdded(image.image_id)
      // Between -200 / 2 and 50 less than that: a random 0.5 gives 25 - 100 = -75. It is called
      // once for each axis.
      const spread = () => Math.random() * SPREAD - WIDTH / 2
      place(image, shift(viewCentre(board), spread(), spread()))
    },
    drop(image: InspirationImage, position: Point): void {
      if (board.canAddCards() && !held.value.includes(image.image_id)) place(image, position)
    },
  }
}
