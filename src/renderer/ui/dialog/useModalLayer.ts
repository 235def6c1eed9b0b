import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, watch } from 'vue'
import type { Ref } from 'vue'
import { isTopModal, openModalLayer } from './modalLayer'

/** Where typing should begin: a marked place, the first text field, or the dialog itself. */
function firstPlace(layer: HTMLElement): HTMLElement | null {
  return (
    layer.querySelector<HTMLElement>('[data-autofocus]') ??
    layer.querySelector<HTMLElement>('input:enabled:not([type="checkbox"]), textarea:enabled') ??
    layer.querySelector<HTMLElement>('[role="dialog"]')
  )
}

/** The layer is modal as long as it is drawn. */
export function useModalLayer(layer: Readonly<Ref<HTMLElement | null>>, onEscape: () => void) {
  let close = () => {}
  watch(layer, (drawn) => {
    close()
    if (!drawn) return
    close = openModalLayer(drawn)
    firstPlace(drawn)?.focus({ preventScroll: true })
  })
  onBeforeUnmount(() => close())

  useEventListener('keydown', (event) => {
    // While an input method composes, the key is its own.
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
    if (!layer.value || !isTopModal(layer.value)) return
    event.preventDefault()
    onEscape()
  })
}
