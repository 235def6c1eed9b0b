import { useIntersectionObserver } from '@vueuse/core'
import type { UseIntersectionObserverOptions } from '@vueuse/core'
import { nextTick, watch } from 'vue'
import type { Ref, WatchSource } from 'vue'

/** Asks for more of a list whenever its end is in view, also right after it has grown. */
export function useListEnd(
  end: Readonly<Ref<HTMLElement | null>>,
  list: WatchSource,
  onReached: () => void,
  options: UseIntersectionObserverOptions = {},
): void {
  const { pause, resume } = useIntersectionObserver(
    end,
    // Several moves may be told at once.
    (entries) => void (entries.at(-1)?.isIntersecting && onReached()),
    options,
  )
  // An observer tells only changes: one that begins anew tells whether the end is still in view.
  watch(
    list,
    async () => {
      pause()
      await nextTick()
      resume()
    },
    { flush: 'post' },
  )
}
