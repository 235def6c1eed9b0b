import { shallowRef } from 'vue'
import { reportBusiness } from '../reporting/bizTracker'
import { useSettingsStore } from '../preferences/useSettingsStore'
import { getUserKeyModels, refreshUserModels } from './cloudAgentModels'
import { dedupeModels, mapAcpModels, toModelOption, withAcpMaxSizes } from './modelOptions'
import type { CloudModelRecord, ModelGroup } from './modelOptions'
import {
  DEFAULT_MODEL_ID,
  forgetModelId,
  persistModelId,
  readPersistedModelId,
} from './selectedCloudModel'

const EMPTY_RETRY_MS = 2000

/** The models of cloud tasks, and the one that is chosen. */
export function createCloudModels() {
  const modelGroups = shallowRef<ModelGroup[]>([])
  const selectedModel = shallowRef(readPersistedModelId() ?? DEFAULT_MODEL_ID)
  let loading: Promise<void> | undefined
  let isLoaded = false
  let retry: ReturnType<typeof setTimeout> | undefined
  /** Counts the accounts, so that an answer never reaches the next one. */
  let account = 0

  function select(id: string): void {
    const isNew = id !== selectedModel.value
    selectedModel.value = id
    if (isNew) reportBusiness({ name: 'chat_model_change', model: id, provider: 'cloud' })
  }

  function setSelectedModel(id: string): void {
    if (!id) return
    persistModelId(id)
    const settings = useSettingsStore()
    if (settings.getChosenModel() !== id) settings.setModel(id)
    select(id)
  }

  async function apply(models: CloudModelRecord[]): Promise<void> {
    const settings = useSettingsStore()
    const asked = account
    await settings.hydrateModelFromMain()
    const items = dedupeModels(models).map(toModelOption)
    if (asked !== account || items.length === 0) return
    modelGroups.value = [{ group: '可用模型', items }]
    const isListed = (id?: string) => items.some((item) => item.id === id)
    const chosen = [settings.getChosenModel(), readPersistedModelId()].find(isListed)
    if (chosen) return setSelectedModel(chosen)
    // Nobody has chosen it, so that a better one may take its place.
    const automatic = isListed(DEFAULT_MODEL_ID) ? DEFAULT_MODEL_ID : items[0]!.id
    settings.setAutomaticModel(automatic)
    select(automatic)
  }

  async function fetchList(mayRetry: boolean): Promise<void> {
    const asked = account
    const models = await getUserKeyModels()
    if (asked !== account) return
    isLoaded = true
    if (models.length > 0) return apply(models)
    if (mayRetry) retry = setTimeout(() => void load(true, false), EMPTY_RETRY_MS)
  }

  /** A list that comes back empty is asked for once more. */
  function load(force = false, mayRetry = true): Promise<void> {
    if (loading || (isLoaded && !force)) return loading ?? Promise.resolve()
    clearTimeout(retry)
    const request = fetchList(mayRetry).finally(() => {
      if (loading === request) loading = undefined
    })
    loading = request
    return request
  }

  /** What a session of the agent announces, as far as the backend lets the user choose it. */
  async function applyAnnounced(announced: unknown[] = []): Promise<void> {
    const own = mapAcpModels(announced)
    if (own.length === 0) return
    const asked = account
    const refreshed = await refreshUserModels(own)
    const models = refreshed.length > 0 ? refreshed : await getUserKeyModels()
    if (asked === account) await apply(models.length > 0 ? withAcpMaxSizes(models, own) : own)
  }

  /** The next account finds neither list nor choice. */
  function reset(): void {
    account++
    clearTimeout(retry)
    loading = undefined
    isLoaded = false
    modelGroups.value = []
    forgetModelId()
    selectedModel.value = DEFAULT_MODEL_ID
  }

  return { modelGroups, selectedModel, setSelectedModel, load, applyAnnounced, reset }
}
