import { useEventListener } from '@vueuse/core'
import { computed, onBeforeUnmount, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { isTopModal, openModalLayer } from './modalLayer'

/** Where typing should begin: a marked place, the first text field, or else what there is to read. */
function firstPlace(layer: HTMLElement): HTMLElement | null {
  return (
    layer.querySelector<HTMLElement>('[data-autofocus]') ??
    layer.querySelector<HTMLElement>('input:enabled:not([type="checkbox"]), textarea:enabled') ??
    layer.querySelector<HTMLElement>('.ui-dialog__body') ??
    layer.querySelector<HTMLElement>('[role="dialog"]')
  )
}

/** The layer is modal as long as it is drawn, or as long as it is visible if it stays drawn. */
export function useModalLayer(
  layer: Readonly<Ref<HTMLElement | null>>,
  onEscape: () => void,
  visible: Readonly<Ref<boolean>> = ref(true),
) {
  const shown = computed(() => (visible.value ? layer.value : null))
  let close = () => {}
  watch(
    shown,
    (drawn) => {
      close()
      if (!drawn) return
      close = openModalLayer(drawn)
      firstPlace(drawn)?.focus({ preventScroll: true })
    },
    { flush: 'post' },
  )
  onBeforeUnmount(() => close())

  useEventListener('keydown', (event) => {
    // While an input method composes, the key is its own.
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
    if (!shown.value || !isTopModal(shown.value)) return
    event.preventDefault()
    onEscape()
  })
}
