import { isRecord } from '../../../shared/isRecord'
import type { ProviderDirectoryEntry } from '../localRuntime/settings/providerDirectory'
import type { Fields } from '../localRuntime/settings/records'
import type { SettingsNamespaceView } from '../localRuntime/settings/zuvSettings'

export const namespaceOf = (
  { settingsNs }: ProviderDirectoryEntry,
  namespaces: SettingsNamespaceView[],
) => namespaces.find(({ ns }) => ns === settingsNs)

/** What a layer of the settings says about a service; an empty record when that is nothing. */
export function profileIn(
  layer: Fields | undefined,
  { settingsPath = [] }: ProviderDirectoryEntry,
): Fields {
  const found = settingsPath.reduce<unknown>(
    (value, name) => (isRecord(value) ? value[name] : undefined),
    layer,
  )
  return isRecord(found) ? found : {}
}

export const modelsIn = ({ models }: Fields): Fields[] =>
  Array.isArray(models) ? models.filter(isRecord) : []

export const modelIdsIn = (profile: Fields): string[] =>
  modelsIn(profile).map(({ id }) => String(id ?? ''))
