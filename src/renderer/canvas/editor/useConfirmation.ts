import { ref, watch } from 'vue'

/** A question in a dialog, which closes with the answer. Closing it otherwise means no. */
export function useConfirmation() {
  const isAsked = ref(false)
  let settle = (_isAgreed: boolean) => {}
  watch(
    isAsked,
    (asked) => {
      if (!asked) settle(false)
    },
    { flush: 'sync' },
  )
  return {
    isAsked,
    ask(): Promise<boolean> {
      isAsked.value = true
      return new Promise((resolve) => (settle = resolve))
    },
    agree(): void {
      settle(true)
      isAsked.value = false
    },
  }
}
