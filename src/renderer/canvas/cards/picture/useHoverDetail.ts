import { computed, onBeforeUnmount, ref } from 'vue'
import { useCardContext } from '../cardContext'

const REST_MS = 400
/** To reach the panel, whose content may be longer than it is high. */
const LINGER_MS = 150

/** What experts found in a picture of the pocket, while the pointer rests on it. */
export function useHoverDetail(imageId: () => number | undefined) {
  const { pocketDetails } = useCardContext()
  const anchor = ref<DOMRect>()
  const detail = computed(() => {
    const id = imageId()
    const known = anchor.value && id !== undefined ? pocketDetails().get(id) : undefined
    return known?.status === 'finished' && known.agent_list?.length ? known : undefined
  })

  let timer = 0
  const stay = () => clearTimeout(timer)
  function after(delay: number, act: () => void): void {
    stay()
    timer = window.setTimeout(act, delay)
  }
  function close(): void {
    stay()
    anchor.value = undefined
  }
  const closeSoon = () => after(LINGER_MS, close)
  onBeforeUnmount(stay)

  return {
    detail,
    anchor,
    stay,
    closeSoon,
    /** For the picture. A press may drag the card, the wheel moves the board. */
    listeners: {
      pointerenter({ currentTarget, buttons }: PointerEvent): void {
        const picture = currentTarget as Element
        if (anchor.value) stay()
        else if (!buttons) after(REST_MS, () => (anchor.value = picture.getBoundingClientRect()))
      },
      pointerleave: closeSoon,
      pointerdown: close,
      wheelPassive: close,
    },
  }
}
