import { computed } from 'vue'
import { t } from '../../../i18n'
import type { ProviderList } from '../list/useProviderList'
import type { PanelWork } from '../usePanelWork'
import type { ProviderEditor } from './useProviderEditor'

/** Leads from a draft that was made from old settings to one that can be saved. */
export function useRebase(
  { draft, hasConflict, confirmRebase }: ProviderEditor,
  { snapshot, loadFailure, load }: ProviderList,
  { failure, notice }: PanelWork,
) {
  const latest = computed(() =>
    snapshot.value?.providers.find(({ route }) => route === draft.value?.route),
  )

  async function reviewLatest(): Promise<void> {
    failure.value = ''
    await load()
    confirmRebase.value = !loadFailure.value && !failure.value
  }

  /** Nothing is written before the user saves again. */
  function acceptLatestRevision(): void {
    const revision = snapshot.value?.revision ?? null
    if (!draft.value || revision === null) return
    draft.value.revision = revision
    draft.value.configured = latest.value?.credentialConfigured ?? false
    confirmRebase.value = false
    hasConflict.value = false
    failure.value = ''
    notice.value = t('settings.model.rebaseAccepted')
  }

  return { latest, reviewLatest, acceptLatestRevision }
}
