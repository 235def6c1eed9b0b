import { isProviderRoute } from '../../../../shared/customModels'
import type { CustomProviderSummary, SettingsRevision } from '../../../../shared/hostServices'
import { t } from '../../../i18n'
import { modelDraft } from './modelDraft'
import type { CustomModelDraft } from './modelDraft'

/** A model service in the editor. */
export interface CustomProviderDraft {
  route: string
  displayName: string
  baseURL: string
  api: string
  models: CustomModelDraft[]
  isNew: boolean
  /** The service has a key. */
  configured: boolean
  /** Of the settings that the draft was made from; a list that is loaded anew doesn't change it. */
  revision: SettingsRevision
}

export const newProviderDraft = (revision: SettingsRevision): CustomProviderDraft => ({
  route: '',
  displayName: '',
  baseURL: '',
  api: 'openai-completions',
  models: [modelDraft()],
  isNew: true,
  configured: false,
  revision,
})

export const providerDraft = (
  provider: CustomProviderSummary,
  revision: SettingsRevision,
): CustomProviderDraft => ({
  route: provider.route,
  displayName: provider.displayName,
  baseURL: provider.baseURL,
  api: provider.api,
  models: provider.models.map(modelDraft),
  isNew: false,
  configured: provider.credentialConfigured,
  revision,
})

/** Only a new service can still be given another route. */
export function describeRouteError({ isNew, route }: CustomProviderDraft, taken: string[]): string {
  if (!isNew || !route) return ''
  if (!isProviderRoute(route)) return t('settings.model.routeInvalid')
  return taken.includes(route) ? t('settings.model.routeTaken') : ''
}
