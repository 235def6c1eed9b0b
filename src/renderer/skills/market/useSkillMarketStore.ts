/*
 * Keeps the market's categories and skills, each list with its own error text, so that one can
 * fail while the other is shown. Calls of refresh that overlap share one load, which asks for both
 * lists at once and starts over if the language has changed by its end. A failed request ends as a
 * text in the state and not as a rejection.
 */
import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'
import { findSkillBySlug } from '../../../shared/skills'
import { i18n, t } from '../../i18n'
import type { Locale } from '../../i18n/locales'
import { fetchSkillCategories, fetchSkills } from './marketLists'
import type { MarketSkill, MarketSkillCategory } from './marketLists'

const SKILL_PAGE_SIZE = 100

/** What the market offers, in the language of the page. */
export const useSkillMarketStore = defineStore('skillMarket', () => {
  const categories = shallowRef<MarketSkillCategory[]>([])
  const skills = shallowRef<MarketSkill[]>([])
  const categoriesError = ref('')
  const skillsError = ref('')
  const loading = ref(false)
  /** Skills have arrived at least once. */
  const loaded = ref(false)
  // The load under way, if there is one; undefined lets the next refresh start a new one.
  let running: Promise<void> | undefined

  async function loadCategories(lang: Locale): Promise<void> {
    try {
      categories.value = await fetchSkillCategories(lang)
      categoriesError.value = ''
    } catch (error) {
      // Emptied, so that entries in an earlier language don't stay beside the error.
      categories.value = []
      categoriesError.value = (error as Error).message || t('skills.market.categoriesFailed')
    }
  }

  async function loadSkills(lang: Locale): Promise<void> {
    try {
      skills.value = await fetchSkills({ lang, page: 1, page_size: SKILL_PAGE_SIZE })
      skillsError.value = ''
      loaded.value = true
      const slugs = skills.value.map(({ slug }) => slug).filter(Boolean)
      // Not awaited: the skills are shown whether or not the host can store their slugs, and a
      // rejection is only logged.
      window.api.skill
        .cacheRemoteSlugs({ slugs })
        .catch((error: unknown) => console.warn('[skillMarket] 市场技能标识缓存失败:', error))
    } catch (error) {
      skills.value = []
      skillsError.value = (error as Error).message || t('skills.market.skillsFailed')
    }
  }

  /** Once more when the language changed meanwhile. */
  async function load(): Promise<void> {
    const lang = i18n.global.locale.value as Locale
    await Promise.all([loadCategories(lang), loadSkills(lang)])
    // Compared after both requests, because a change meanwhile joined this load and started none
    // of its own.
    if (lang !== i18n.global.locale.value) await load()
  }

  function refresh(): Promise<void> {
    loading.value = true
    running ??= load().finally(() => {
      loading.value = false
      running = undefined
    })
    return running
  }
  watch(i18n.global.locale, refresh)

  function resolveSkillName(slug: string): string {
    const wanted = slug.trim()
    const offered = skills.value.find((skill) => skill.slug === wanted)
    // An empty name counts as none, so the search goes on to the shared list and ends with the
    // trimmed slug.
    return offered?.name || findSkillBySlug(wanted)?.name || wanted
  }

  return {
    categories,
    skills,
    categoriesError,
    skillsError,
    loading,
    loaded,
    refresh,
    resolveSkillName,
  }
})
