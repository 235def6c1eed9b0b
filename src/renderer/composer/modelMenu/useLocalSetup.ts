/*
 * Translates the reason why local models are unavailable into texts and one action for the menu.
 * The toolbar store owns status and reason; setup is computed from them, so a reload that changes
 * them also changes or removes the notice. Retrying and refreshing both end in that same reload.
 */
import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import { LOCAL_SETUP } from './localSetup'

/** What a local task still needs before it has a model. */
export function useLocalSetup() {
  const { localModelsStatus, localModelsReason, localPreparingHint, loadLocalModels } =
    useToolbarStore()
  const router = useRouter()
  const isRetrying = ref(false)

  const setup = computed(() => {
    const reason = localModelsReason.value
    // Both are needed: LOCAL_SETUP has no entry for the empty reason.
    if (localModelsStatus.value !== 'unavailable' || !reason) return undefined
    const { label, title, description, action, actionLabel } = LOCAL_SETUP[reason]
    return {
      label: t(`chat.input.${label}`),
      title: t(`chat.input.${title}`),
      description: localPreparingHint.value || t(`chat.input.${description}`),
      action,
      actionLabel: actionLabel && t(`chat.input.${actionLabel}`),
    }
  })

  const reload = () => loadLocalModels(true, { silent: true })

  async function retry(): Promise<void> {
    // A second click while the first attempt runs does nothing.
    if (isRetrying.value) return
    isRetrying.value = true
    try {
      // The runtime has to be retried before the reload, or the models would be asked of a host
      // that is still down.
      if (localModelsReason.value === 'host') await window.api.sandbox.retryLocalRuntime()
      await reload()
    } finally {
      // Also reached when a step throws, so the button can be used again; the error itself goes on
      // to the caller.
      isRetrying.value = false
    }
  }

  return {
    setup,
    isRetrying,
    /** For a menu that opens: something may have changed meanwhile. */
    refresh: () => void (setup.value && reload()),
    act: () => (setup.value?.action === 'retry' ? retry() : router.push({ name: 'settings' })),
  }
}
