import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'

/** What the browser finds wrong as a form is sent; in its own words it would speak its own language. */
export function useFieldCheck(text: Readonly<Ref<string>>) {
  const { t } = useI18n()
  const fault = ref<'missing' | 'address'>()
  watch(text, () => (fault.value = undefined))

  function onInvalid(event: Event): void {
    event.preventDefault()
    const field = event.target as HTMLInputElement | HTMLTextAreaElement
    fault.value = field.validity.valueMissing ? 'missing' : 'address'
    const first = field.form?.querySelector(':is(input, textarea):invalid')
    if (field === first) field.focus()
  }

  return { faultText: computed(() => fault.value && t(`common.field.${fault.value}`)), onInvalid }
}
