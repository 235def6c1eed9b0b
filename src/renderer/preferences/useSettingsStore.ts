/*
 * Holds the settings that the page works with, on top of the record in storage. A lasting change
 * is merged into what storage holds now, written, and read back, which refreshes the refs and the
 * page's language. The host keeps a second copy of the chosen model, which can refill an empty
 * one, and is asked for a language when the stored one isn't supported.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { i18n } from '../i18n'
import { DEFAULT_LOCALE, isSupportedLocale } from '../i18n/locales'
import { applyLanguage } from './applyLanguage'
import {
  createDefaultSettings,
  DEFAULT_ENVIRONMENT,
  normalizeEnvKey,
  readSettings,
  writeSettings,
} from './appSettings'
import { hostModel } from './hostModel'
import type { SpindrelUser } from '../classic/storage/storedSettings'

export const useSettingsStore = defineStore('settings', () => {
  const environment = ref(DEFAULT_ENVIRONMENT)
  const model = ref('')
  const spindrelUser = ref<SpindrelUser>()
  // The last record read. It is a plain object, so getters that read it don't make a component
  // update; the refs above do.
  let record = createDefaultSettings()
  let automaticModel = ''

  function syncFromStorage(): void {
    record = readSettings()
    environment.value = record.environment || DEFAULT_ENVIRONMENT
    // The automatic model only fills the gap in the ref; it isn't put into the record.
    model.value = record.model || automaticModel
    spindrelUser.value = record.spindrelUser
    const { language } = record
    if (isSupportedLocale(language) && language !== i18n.global.locale.value)
      applyLanguage(language)
  }

  /** Changes what is stored now: signing out takes its user from there without asking the store. */
  function save(changes: Partial<typeof record>): void {
    writeSettings({ ...readSettings(), ...changes })
    syncFromStorage()
  }

  // Takes the model from the record because the ref may show the automatic one, which would then
  // be stored as if the user had chosen it.
  const saveSettings = () =>
    save({
      environment: environment.value || DEFAULT_ENVIRONMENT,
      model: record.model,
      spindrelUser: spindrelUser.value,
    })

  const getCachedModelsForEnv = (env: string) => record.modelsByEnv[normalizeEnvKey(env)] ?? []
  const getModelForEnv = (env: string) => record.modelByEnv[normalizeEnvKey(env)] ?? ''

  // An environment that remembers no model keeps the current choice.
  const setEnvironment = (env: string) =>
    save({ environment: env, model: getModelForEnv(env) || record.model })

  function setModel(id: string): void {
    const env = normalizeEnvKey(environment.value || record.environment || DEFAULT_ENVIRONMENT)
    save({ model: id, modelByEnv: { ...record.modelByEnv, [env]: id } })
    hostModel.keep(id)
  }

  const setCachedModelsForEnv = (env: string, models: unknown[]) =>
    save({ modelsByEnv: { ...record.modelsByEnv, [normalizeEnvKey(env)]: models } })

  const setSpindrelUser = (user?: SpindrelUser) => save({ spindrelUser: user })

  /** Answers as long as the user has chosen none; the next page finds out anew. */
  function setAutomaticModel(id: string): void {
    automaticModel = id
    syncFromStorage()
  }

  function clearModelCaches(): void {
    // Has to be emptied before the save, whose sync would otherwise put the automatic model back
    // into the ref.
    automaticModel = ''
    save({ modelsByEnv: {}, modelByEnv: {}, model: '' })
    hostModel.forget()
  }

  function resetToDefaults(): void {
    save({ environment: DEFAULT_ENVIRONMENT, model: '' })
    hostModel.forget()
  }

  async function hydrateModelFromMain(): Promise<void> {
    if (record.model) return
    // The read is an async function, so even a missing window.api arrives as a rejection and
    // counts as no answer.
    const kept = await hostModel.read().catch(() => undefined)
    // A model may have been chosen while the host was asked.
    if (typeof kept !== 'string' || !kept || record.model) return
    // Leaves modelByEnv alone, as the host keeps a bare model id that doesn't tell its
    // environment.
    save({ model: kept })
  }

  function setLanguage(locale: string): void {
    const language = isSupportedLocale(locale) ? locale : DEFAULT_LOCALE
    // Saving also applies the language to the page, through the sync at its end.
    save({ language })
    window.api?.setLocale(language)
  }

  async function hydrateLanguageFromMain(): Promise<void> {
    // A record without a language got the page's current one from the defaults; a stored "fr" is
    // what passes this check.
    if (isSupportedLocale(record.language)) return
    const locale = await window.api?.getLocale().catch(() => undefined)
    if (isSupportedLocale(locale)) setLanguage(locale)
  }

  // Has to come first: the language check below reads the record, which holds only defaults until
  // now.
  syncFromStorage()
  void hydrateLanguageFromMain()

  return {
    environment,
    model,
    spindrelUser,
    syncFromStorage,
    saveSettings,
    setEnvironment,
    setModel,
    setAutomaticModel,
    /** Empty unless the user has chosen. */
    getChosenModel: () => record.model || '',
    getCachedModelsForEnv,
    getModelForEnv,
    setCachedModelsForEnv,
    setSpindrelUser,
    clearModelCaches,
    resetToDefaults,
    hydrateModelFromMain,
    setLanguage,
    hydrateLanguageFromMain,
  }
})
