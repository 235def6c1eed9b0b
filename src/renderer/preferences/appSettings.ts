/*
 * Reads and writes the settings, which are kept as one JSON string under a single storage key.
 * Reading lays the stored fields over fresh defaults, so a record that lacks a field still gives a
 * complete object. Writing replaces the whole record, so a caller with a partial change has to
 * merge it first.
 */
import { i18n } from '../i18n'
import type { Locale } from '../i18n/locales'
import { readStoredSettings, SETTINGS_KEY } from '../classic/storage/storedSettings'
import type { SpindrelUser } from '../classic/storage/storedSettings'

export const DEFAULT_ENVIRONMENT = 'ofx'

export interface AppSettings {
  authType: string
  apiKey: string
  clientId: string
  clientSecret: string
  environment: string
  /** The selected cloud model. */
  model: string
  authToken: string
  modelsByEnv: Record<string, unknown[]>
  modelByEnv: Record<string, string>
  language: Locale
  spindrelUser?: SpindrelUser
}

export const createDefaultSettings = (): AppSettings => ({
  authType: 'cli',
  apiKey: '',
  clientId: '',
  clientSecret: '',
  environment: DEFAULT_ENVIRONMENT,
  model: '',
  authToken: '',
  modelsByEnv: {},
  modelByEnv: {},
  language: i18n.global.locale.value as Locale,
})

export function readSettings(): AppSettings {
  const settings: AppSettings = { ...createDefaultSettings(), ...readStoredSettings() }
  // A stored null overrides the default in the spread, so both maps are restored here before
  // anyone indexes them.
  settings.modelsByEnv ??= {}
  settings.modelByEnv ??= {}
  return settings
}

export const writeSettings = (settings: AppSettings) =>
  localStorage.setItem(SETTINGS_KEY, JSON.stringify(settings))

export const normalizeEnvKey = (environment: string) => environment || 'external'
