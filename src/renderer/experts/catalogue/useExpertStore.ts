/*
 * Holds the expert list, its categories and the details opened so far. Callers that need the list
 * go through ensureLoaded or refresh, which share a single running load, and loadedLang tells
 * whether the list still fits the language of the page. A change of language drops the details
 * and, once a list has been loaded, fetches it again. The lists are shallow refs, so they must be
 * replaced whole for views to notice.
 */
import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { getExpertView, getRequestLang } from './expertRequests'
import { i18n, t } from '../../i18n'
import { FEATURED_EXPERT_AGENT_CODES, getLocalExpertDetail } from '../showcase/showcase'
import type { Expert, ExpertField, ExpertInfo } from './expert'
import { loadExperts } from './loadExperts'
import { mapViewToExpertInfo } from './readExperts'
import { searchExperts } from './searchExperts'

/** All experts that can be called in, in the language of the page. */
export const useExpertStore = defineStore('expert', () => {
  const experts = shallowRef<Expert[]>([])
  const fields = shallowRef<ExpertField[]>([])
  const loading = ref(false)
  const loaded = ref(false)
  /** Why the last load failed. */
  const error = ref('')
  // Keyed by language and code, as in "en:abc", and not reactive.
  const details = new Map<string, ExpertInfo>()
  // Empty until a load succeeds, so that the first ensureLoaded always finds a difference and
  // loads.
  let loadedLang = ''
  let running: Promise<void> | undefined

  /** Once more when the language changed meanwhile. */
  async function load(): Promise<void> {
    const lang = getRequestLang()
    const result = await loadExperts()
    // If the page went from Chinese to English during the request, the Chinese result is dropped
    // and the load starts over. Those who wait for the running load also wait for this second
    // round.
    if (lang !== getRequestLang()) return load()
    fields.value = result.fields
    experts.value = result.experts
    loadedLang = lang
    loaded.value = true
    error.value = ''
  }

  /** Everybody who asks meanwhile waits for the same load. */
  function reload(): Promise<void> {
    loading.value = true
    // A second caller gets the promise that is already there, and a failure rejects for everyone
    // who waits. The list and loadedLang then stay as they were, and clearing running lets the
    // next call try again.
    running ??= load()
      .catch((reason: Error) => {
        error.value = reason.message || t('experts.page.loadFailed')
        throw reason
      })
      .finally(() => {
        loading.value = false
        running = undefined
      })
    return running
  }

  const ensureLoaded = async (): Promise<void> => {
    // A running load is joined even when the language fits, so that whoever asks during a refresh
    // gets the new list.
    if (running || loadedLang !== getRequestLang()) await reload()
  }

  /** What is known stays on screen until the new list is there. */
  function refresh(): Promise<void> {
    details.clear()
    return reload()
  }

  watch(i18n.global.locale, () => {
    details.clear()
    // The failure is swallowed because reload has already put its reason into error, and nobody
    // waits for this call.
    if (loaded.value) ensureLoaded().catch(() => {})
  })

  async function getDetail(agentCode: string, force = false): Promise<ExpertInfo> {
    // Fixed before the request, so an answer that arrives after a change of language is still
    // filed under the language it was asked in.
    const key = `${getRequestLang()}:${agentCode}`
    const known = details.get(key)
    if (known && !force) return known
    const view = mapViewToExpertInfo((await getExpertView({ agent_code: agentCode })).data)
    if (!view.name) throw new Error('The backend knows no such expert')
    // Local details win over those of the backend. They are looked up by the code in the reply, or
    // by the requested one when the reply has none.
    const detail = { ...view, ...getLocalExpertDetail(view.agent_code || agentCode) }
    details.set(key, detail)
    return detail
  }

  const findByAgentCode = (code: string) => experts.value.find((one) => one.agent_code === code)

  // Keeps the order of the featured codes; a code that isn't in the list yields an empty array,
  // which flatMap drops.
  const featuredExperts = computed(() =>
    FEATURED_EXPERT_AGENT_CODES.flatMap((code) => findByAgentCode(code) ?? []),
  )
  const categories = computed(() => [
    { id: 0, label: t('experts.page.all') },
    ...fields.value.map(({ id, name }) => ({ id, label: name })),
  ])

  return {
    experts,
    fields,
    loading,
    loaded,
    error,
    featuredExperts,
    categories,
    ensureLoaded,
    refresh,
    getDetail,
    findByAgentCode,
    isFeaturedExpert: (code: string) =>
      featuredExperts.value.some(({ agent_code }) => agent_code === code),
    searchExperts: (keyword: string) => searchExperts(experts.value, keyword),
    // Keyword and category must both match. Category 0 is the entry for all experts and lets each
    // of them through.
    filterExperts: (keyword: string, categoryId = 0) =>
      searchExperts(experts.value, keyword).filter(
        ({ fieldTags }) => !categoryId || fieldTags.some(({ id }) => id === categoryId),
      ),
  }
})
