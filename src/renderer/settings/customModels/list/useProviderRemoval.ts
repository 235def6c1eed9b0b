/*
 * Removes the service named by `deleteRoute` through the panel's shared `write`, then refreshes
 * through `afterChange`. If the host reports that the credentials weren't dealt with, the route
 * moves to `cleanupRoute`, from where `retryCleanup` can try again without the service being in
 * the list.
 */
import { ref, watch } from 'vue'
import { t } from '../../../i18n'
import type { ProviderEditor } from '../editor/useProviderEditor'
import type { PanelWork } from '../usePanelWork'
import type { ProviderList } from './useProviderList'

/** Deletes a service and its key; when the key stays behind, that can be tried again. */
export function useProviderRemoval(
  { snapshot }: ProviderList,
  { isFree, failure, notice, write }: PanelWork,
  { draft, close }: ProviderEditor,
  afterChange: () => Promise<void>,
) {
  /** What waits for the user's yes. */
  const deleteRoute = ref('')
  const cleanupRoute = ref('')
  watch(draft, (opened) => {
    if (opened) deleteRoute.value = ''
  })

  async function remove(): Promise<void> {
    const route = deleteRoute.value
    const expectedRevision = snapshot.value?.revision ?? null
    // Without a snapshot there is no revision to send along, so nothing is deleted.
    if (!isFree.value || !route || expectedRevision === null) return
    await write(async () => {
      const request = { route, expectedRevision }
      const result = await window.api.sandbox.removeCustomProvider(request)
      // A new draft that merely has the same route typed in stays open.
      if (draft.value?.route === route && !draft.value.isNew) close()
      deleteRoute.value = ''
      cleanupRoute.value = result.credentialsApplied ? '' : route
      if (result.credentialsApplied) notice.value = t('settings.model.modelDeleted')
      else failure.value = result.message || t('settings.model.credentialCleanupFailed')
      // Awaited inside `write`, so the panel stays busy until the list has been read again.
      await afterChange()
    }, t('settings.model.deleteFailed'))
  }

  const retryCleanup = () =>
    write(async () => {
      try {
        await window.api.sandbox.retryCustomCredential({ route: cleanupRoute.value })
      } catch {
        // Replaces the host's words with a fixed text, which is why `write` gets an empty fallback
        // below.
        throw new Error(t('settings.model.credentialCleanupRetry'))
      }
      cleanupRoute.value = ''
      notice.value = t('settings.model.credentialCleaned')
    }, '')

  return { deleteRoute, cleanupRoute, remove, retryCleanup }
}
