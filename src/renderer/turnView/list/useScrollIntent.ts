/*
 * Brings wheel, key and touch input on the list down to one signed number for `onIntent`. Its size
 * differs by source, so only the sign compares: a wheel passes its own delta, a key one step, a
 * touch the way since the last event.
 */
import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'

const KEY_DIRECTIONS: Record<string, number> = { ArrowUp: -1, PageUp: -1, Home: -1, End: 1 }

/** Tells which way the user wants to move, before anything scrolls: below zero is up. */
export function useScrollIntent(
  list: Readonly<Ref<HTMLElement | null>>,
  onIntent: (deltaY: number) => void,
): void {
  let touchY = 0
  const passive = { passive: true }
  useEventListener(list, 'wheel', ({ deltaY }) => onIntent(deltaY), passive)
  // A key that is not in the table gives 0, which is neither up nor down.
  useEventListener(list, 'keydown', ({ key }) => onIntent(KEY_DIRECTIONS[key] ?? 0))
  useEventListener(list, 'touchstart', ({ touches }) => (touchY = touches[0]!.clientY), passive)
  useEventListener(
    list,
    'touchmove',
    ({ touches }) => {
      const { clientY } = touches[0]!
      // A finger that slides down from 300 to 340 gives -40, the same sign as a wheel turned up.
      onIntent(touchY - clientY)
      touchY = clientY
    },
    passive,
  )
}
