import { ref } from 'vue'
import { inferImageMediaTypeFromUrl } from '../../../shared/previewableMedia'
import { getInspirationImageDetail } from '../../pocket/backend/inspirationImages'
import type { InspirationImage, InspirationImageDetail } from '../../pocket/types'
import type { ComposerState } from '../../handOver/types'
import { t } from '../../i18n'
import { showToast } from '../../ui'

/** What the first expert who looked at the picture makes of it. */
function extractInspireList(detail: InspirationImageDetail | undefined): string[] {
  const expert = detail?.agent_list?.[0]?.id ?? ''
  return detail?.inspire?.[expert]?.data_list?.[0]?.inspire_list ?? []
}

/** By which a picture is known again, since each signature is another. */
const withoutSignature = (address: string) => address.split('?')[0]

const newId = (kind: string) =>
  `${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`

interface Options {
  held(): Pick<ComposerState, 'inspirationChips' | 'attachments'>
  insert(part: Partial<ComposerState>): void
}

/** Takes pictures of the pocket into the composer: each as an attachment, and with its tips. */
export function useInspirations({ held, insert }: Options) {
  /** Numbers of the pictures whose tips are still being fetched. */
  const arriving = ref(new Set<number>())

  async function addInspiration({ image_id, ...image }: InspirationImage): Promise<void> {
    const isHeld = held().inspirationChips.some((chip) => chip.image_id === image_id)
    if (isHeld || arriving.value.has(image_id))
      return showToast(t('chat.input.inspirationAdded'), 'warning')
    const own = arriving.value.add(image_id)
    const detail = await getInspirationImageDetail(image_id).catch((error: unknown) => {
      console.warn('[ComposerInput] 灵感详情获取失败', error)
      return undefined
    })
    // The user has gone on to another conversation meanwhile.
    if (own !== arriving.value) return
    own.delete(image_id)
    const inspire_list = extractInspireList(detail)
    // The pocket may have been open for so long that an agent is refused at the listed address.
    const image_url = detail?.image_url || image.image_url
    const title =
      detail?.design_summary?.title || inspire_list[0] || t('chat.input.inspirationFallbackTitle')
    const mediaType = inferImageMediaTypeFromUrl(image_url) ?? 'image/png'
    const picture = { type: 'image', name: title, size: 0, mediaType, filePath: image_url } as const
    // It stays attached when only its tips were removed.
    const isAttached = held().attachments.some(
      ({ filePath = '' }) => withoutSignature(filePath) === withoutSignature(image_url),
    )
    insert({
      attachments: isAttached ? [] : [{ id: newId('att'), ...picture }],
      inspirationChips: [{ id: newId('ichip'), image_id, image_url, title, inspire_list }],
    })
  }

  return { arriving, addInspiration, leave: () => void (arriving.value = new Set()) }
}
