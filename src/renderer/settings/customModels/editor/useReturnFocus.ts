import { watch } from 'vue'
import type { PanelWork } from '../usePanelWork'
import type { ProviderEditor } from './useProviderEditor'

/** Brings the keyboard back to where it was before the editor opened, once that can be used again. */
export function useReturnFocus({ draft }: ProviderEditor, { isFree }: PanelWork): void {
  let opener: Element | null = null
  watch(
    draft,
    (opened) => {
      if (opened) opener = document.activeElement
    },
    { flush: 'sync' },
  )
  watch(
    () => !draft.value && isFree.value,
    (isBack) => {
      const isLost = document.activeElement === document.body
      if (isBack && isLost && opener instanceof HTMLElement) opener.focus()
      if (isBack) opener = null
    },
    { flush: 'post' },
  )
}
