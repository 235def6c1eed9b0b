/*
 * Asks a service for its models and turns ticks in the answer into rows of the draft. `discover`
 * sends the draft's fields and the typed key through the panel's shared runner and keeps the
 * answer in `candidates`, which the search text narrows. `toggleCandidate` adds or removes a row;
 * an added one goes on to `complete`, which looks up its capabilities while the user carries on.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import type { DiscoveredModel } from '../../../../shared/customModels'
import { t } from '../../../i18n'
import { modelDraft } from '../draft/modelDraft'
import type { CustomModelDraft } from '../draft/modelDraft'
import type { PanelWork } from '../usePanelWork'
import type { Capabilities } from './useCapabilities'
import type { ProviderEditor } from './useProviderEditor'

/** The models of the draft: typed by hand, or ticked in the service's own list. */
export function useDiscovery(
  { draft, keyDraft, locked, routeError }: ProviderEditor,
  { notice, discover: run }: PanelWork,
  { fillCapabilities }: Capabilities,
) {
  const candidates = shallowRef<DiscoveredModel[]>([])
  const search = ref('')
  // Fires when the draft is replaced or closed, not on edits inside it. With the sync flush the
  // old service's list is gone before the code that swapped the draft goes on.
  watch(draft, () => void (candidates.value = []), { flush: 'sync' })

  const shownCandidates = computed(() => {
    const wanted = search.value.toLowerCase()
    return candidates.value.filter(({ id, name = '' }) =>
      `${id} ${name}`.toLowerCase().includes(wanted),
    )
  })
  const adoptedIds = computed(() => new Set(draft.value?.models.map(({ id }) => id.trim())))
  const isAdopted = ({ id }: DiscoveredModel) => adoptedIds.value.has(id.trim())

  const canDiscover = computed(
    () => !locked.value && !routeError.value && !!draft.value?.route && !!draft.value.baseURL,
  )

  async function discover(): Promise<void> {
    if (!draft.value || !canDiscover.value) return
    const { route, baseURL, api } = draft.value
    await run(async () => {
      const request = { route, baseURL, api, apiKey: keyDraft.value }
      candidates.value = await window.api.sandbox.discoverCustomModels(request)
      search.value = ''
      if (candidates.value.length === 0) notice.value = t('settings.model.discoverEmpty')
    }, t('settings.model.discoverFailed'))
  }

  async function complete(row: CustomModelDraft): Promise<void> {
    const isFilled = await fillCapabilities([row])
    // The row may have been taken out during the lookup; then there is nothing to tell.
    if (isFilled && draft.value?.models.includes(row))
      notice.value = t('settings.model.capabilitiesFilled')
  }

  function toggleCandidate(candidate: DiscoveredModel): void {
    const models = draft.value?.models
    if (!models) return
    const id = candidate.id.trim()
    const place = models.findIndex((row) => row.id.trim() === id)
    if (place >= 0) {
      models.splice(place, 1)
      notice.value = t('settings.model.removedFromModels', { id })
      return
    }
    // The row that a new draft begins with.
    if (models.length === 1 && !models[0]!.id.trim()) models.pop()
    models.push(modelDraft({ id, name: candidate.name }))
    notice.value = t('settings.model.addedToModels', { id })
    // Read back from the draft, so that `complete` gets the reactive row; values filled into the
    // plain object that was pushed would not reach the view.
    void complete(models.at(-1)!)
  }

  return {
    candidates,
    search,
    shownCandidates,
    isAdopted,
    canDiscover,
    discover,
    complete,
    toggleCandidate,
  }
}
