import { shallowRef } from 'vue'
import type { ZuvRuntimeCapability } from '../../shared/push'
import { reportBusiness } from '../reporting/bizTracker'
import { defaultPreference } from '../preferences/defaultPreference'
import type { ModelGroup } from './modelOptions'

export type LocalModelsStatus = 'idle' | 'loading' | 'ready' | 'unavailable'
/** Why there are no local models: the runtime is not ready or not there, or no provider offers any. */
export type LocalModelsReason = '' | 'preparing' | 'host' | 'nomodel' | 'empty'

/** The practice agent answers until the user has a model, and comes last. */
const isPractice = (model?: { id: string }) => !model || model.id.startsWith('practice/')
const hasOnlyPractice = ([group]: ModelGroup[]) => group?.items.every(isPractice) ?? false

interface LoadOptions {
  /** The status stays until the result is there. */
  silent?: boolean
}

/** The models of tasks on this machine, and the one that is chosen. */
export function createLocalModels() {
  const localModelGroups = shallowRef<ModelGroup[]>([])
  const localSelectedModel = shallowRef(defaultPreference.getModel('local'))
  const localModelsStatus = shallowRef<LocalModelsStatus>('idle')
  const localModelsReason = shallowRef<LocalModelsReason>('')
  const localPreparingHint = shallowRef('')
  let loading: Promise<void> | undefined
  let isStale = false

  function setLocalSelectedModel(id: string): void {
    if (!id) return
    const isNew = id !== localSelectedModel.value
    localSelectedModel.value = id
    defaultPreference.setModel('local', id)
    if (isNew) reportBusiness({ name: 'chat_model_change', model: id, provider: 'local' })
  }

  function setUnavailable(reason: LocalModelsReason, hint = ''): void {
    localModelsStatus.value = 'unavailable'
    localModelsReason.value = reason
    localPreparingHint.value = hint
  }

  async function explainEmptyList(): Promise<void> {
    const { available, preparing, reason } = await window.api.sandbox.getZuvRuntimeCapability()
    if (preparing) return setUnavailable('preparing', reason)
    if (!available) return setUnavailable('host')
    const { providers } = await window.api.sandbox
      .listCustomProviders()
      .catch(() => ({ providers: [] }))
    setUnavailable(providers.length > 0 ? 'nomodel' : 'empty')
  }

  async function fetchList(force: boolean): Promise<void> {
    const models = await window.api.sandbox.listLocalModels(force)
    const items = models.map(({ selectionId, model, label }) => ({
      id: selectionId || model,
      label: label || model,
    }))
    const isFirstOwn = hasOnlyPractice(localModelGroups.value) && !isPractice(items[0])
    localModelGroups.value = items.length > 0 ? [{ group: '本地模型', items }] : []
    if (items.length === 0) return explainEmptyList()
    localModelsStatus.value = 'ready'
    localModelsReason.value = ''
    if (isFirstOwn) return setLocalSelectedModel(items[0]!.id)
    const remembered = defaultPreference.getModel('local')
    const chosen =
      items.find(({ id }) => id === remembered) ??
      // Earlier versions remembered a model without its provider.
      items[models.findIndex(({ model }) => model === remembered)]
    if (chosen) setLocalSelectedModel(chosen.id)
    // Nobody has chosen it, so that a better one may take its place.
    else localSelectedModel.value = items[0]!.id
  }

  async function loadUntilFresh(force: boolean): Promise<void> {
    do {
      isStale = false
      await fetchList(force).catch((error: Error) => {
        console.warn('[useToolbarStore] 读取本地模型失败:', error.message)
        localModelGroups.value = []
        setUnavailable('host')
      })
      force = true
    } while (isStale)
  }

  /** While the list is being read, any number of forced calls lead to one more reading. */
  function loadLocalModels(force = false, { silent = false }: LoadOptions = {}): Promise<void> {
    if (loading) {
      isStale ||= force
      return loading
    }
    if (localModelsStatus.value === 'ready' && !force) return Promise.resolve()
    if (!silent) localModelsStatus.value = 'loading'
    loading = loadUntilFresh(force).finally(() => (loading = undefined))
    return loading
  }

  /** Follows the runtime until there are models; then the list itself says all. */
  function followCapability({ available, preparing, reason }: ZuvRuntimeCapability): void {
    if (localModelsStatus.value === 'ready') return
    if (preparing) return setUnavailable('preparing', reason)
    localPreparingHint.value = ''
    if (!available) setUnavailable('host')
    // A list that is just being read may have been asked for too early.
    else if (localModelsStatus.value !== 'idle') void loadLocalModels(true, { silent: true })
  }

  function reset(): void {
    // What is still being read was meant for whoever has left.
    isStale = loading !== undefined
    localModelGroups.value = []
    localModelsStatus.value = 'idle'
    localModelsReason.value = ''
    localSelectedModel.value = defaultPreference.getModel('local')
  }

  return {
    state: {
      localModelGroups,
      localSelectedModel,
      localModelsStatus,
      localModelsReason,
      localPreparingHint,
    },
    setLocalSelectedModel,
    loadLocalModels,
    followCapability,
    reset,
  }
}
