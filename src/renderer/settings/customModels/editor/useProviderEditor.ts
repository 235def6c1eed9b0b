import { computed, onScopeDispose, ref } from 'vue'
import type { CustomProviderSummary } from '../../../../shared/hostServices'
import { t } from '../../../i18n'
import { toModelEntry } from '../draft/modelDraft'
import { describeRouteError, newProviderDraft, providerDraft } from '../draft/providerDraft'
import type { CustomProviderDraft } from '../draft/providerDraft'
import { reasoningError } from '../draft/reasoning'
import type { ProviderList } from '../list/useProviderList'
import type { PanelWork } from '../usePanelWork'
import type { Capabilities } from './useCapabilities'

/** The one service that is being added or changed, and how it is saved. */
export function useProviderEditor(
  { snapshot, loadFailure }: ProviderList,
  { isFree, failure, notice, write }: PanelWork,
  { settled }: Capabilities,
  afterChange: () => Promise<void>,
) {
  const draft = ref<CustomProviderDraft>()
  /** Only what the user types; a stored key never comes here. */
  const keyDraft = ref('')
  const showKey = ref(false)
  /** The service is saved, but its key didn't take effect. */
  const committed = ref(false)
  /** Somebody else has changed the settings since the draft was made. */
  const hasConflict = ref(false)
  /** The latest settings are shown beside the draft. */
  const confirmRebase = ref(false)

  const routeError = computed(() =>
    draft.value ? describeRouteError(draft.value, snapshot.value?.takenRoutes ?? []) : '',
  )
  const hasReasoningError = computed(() => draft.value?.models.some(reasoningError) ?? false)
  const canSubmit = computed(
    () =>
      isFree.value &&
      !routeError.value &&
      !hasReasoningError.value &&
      (committed.value || (draft.value?.models.length ?? 0) > 0),
  )

  function close(): void {
    draft.value = undefined
    keyDraft.value = ''
    showKey.value = false
    committed.value = false
  }

  function open(provider?: CustomProviderSummary): void {
    if (!isFree.value) return
    const revision = snapshot.value?.revision ?? null
    if (revision === null) return void (loadFailure.value = t('settings.model.notReady'))
    close()
    failure.value = ''
    notice.value = ''
    hasConflict.value = false
    confirmRebase.value = false
    draft.value = provider ? providerDraft(provider, revision) : newProviderDraft(revision)
  }

  /** True when the key took effect, too. */
  async function send(saved: CustomProviderDraft): Promise<boolean> {
    const { route, displayName, baseURL, api, isNew, revision: expectedRevision } = saved
    const apiKey = keyDraft.value
    if (committed.value) {
      await window.api.sandbox.retryCustomCredential({ route, apiKey })
      return true
    }
    // Who saves right after typing a model's id gets its capabilities all the same.
    await settled()
    const models = saved.models.map(toModelEntry)
    const request = { route, displayName, baseURL, api, models, apiKey, isNew, expectedRevision }
    const result = await window.api.sandbox.saveCustomProvider(request)
    saved.revision = result.revision ?? saved.revision
    saved.isNew = false
    if (result.credentialsApplied) return true
    committed.value = true
    failure.value = result.message || t('settings.model.saveCredentialPending')
    return false
  }

  async function save(): Promise<void> {
    const saved = draft.value
    if (!saved || !canSubmit.value) return
    confirmRebase.value = false
    await write(async () => {
      if (await send(saved)) {
        close()
        notice.value = t('settings.model.saved')
      }
      await afterChange()
    }, t('settings.model.saveFailed'))
    hasConflict.value = failure.value.includes('冲突')
  }

  onScopeDispose(close)
  return {
    draft,
    keyDraft,
    showKey,
    committed,
    hasConflict,
    confirmRebase,
    /** The fields can't be changed now. */
    locked: computed(() => !isFree.value || committed.value),
    routeError,
    canSubmit,
    open,
    close,
    save,
  }
}

export type ProviderEditor = ReturnType<typeof useProviderEditor>
