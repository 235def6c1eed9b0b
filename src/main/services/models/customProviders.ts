/*
 * Reads the user's model services out of the runtime's settings and sums them up for the page.
 * readCustomProviders joins the settings with the runtime's directory of services and is the basis
 * for changes too; listCustomProviders adds what the vault and the runtime know about keys.
 * Settings can be written by hand, so fields of the wrong form are replaced or left out rather
 * than trusted.
 */
import type { CustomModelEntry } from '../../../shared/customModels'
import type { CustomProviderSnapshot, CustomProviderSummary } from '../../../shared/hostServices'
import { isRecord } from '../../../shared/isRecord'
import type { Fields } from '../localRuntime/settings/records'
import type { CustomModelVault } from './customModelVault'
import type { ModelRuntime } from './modelRuntime'
import { modelsIn } from './providerProfile'

/** Where the runtime keeps the services that users add. */
export const CUSTOM_MODELS_NS = 'llm-pi-ai'

/** The name of a service's key, in the vault and in the runtime. */
export const customCredentialRef = (route: string) =>
  `CORVALE_MODEL_${route.toUpperCase().replaceAll('-', '_')}_API_KEY`

/**
 * Replaces only what isn't text; an empty string stays empty.
 */
const textOr = (value: unknown, other: string) => (typeof value === 'string' ? value : other)

/** The name under which the runtime looks for a service's key; empty when there is none. */
export const keyNameOf = (provider: Fields) => textOr(provider.apiKeyEnv, '')

/**
 * A missing or malformed layer gives no services. A malformed service becomes an empty one, so its
 * route still counts as taken.
 */
function providersIn(layer: Fields | undefined): Record<string, Fields> {
  const providers = isRecord(layer?.providers) ? Object.entries(layer.providers) : []
  return Object.fromEntries(
    providers.map(([route, fields]) => [route, isRecord(fields) ? fields : {}]),
  )
}

/** The services as the runtime has them now; fails unless all of it can be read. */
export async function readCustomProviders(runtime: ModelRuntime) {
  // One failed call fails the whole read, so a partial answer can't pass for a service that was
  // deleted.
  const [{ namespaces }, directory] = await Promise.all([
    runtime.describeSettings(),
    runtime.listProviders(),
  ])
  // Missing settings are an error and not an empty list, for the same reason.
  const settings = namespaces.find(({ ns }) => ns === CUSTOM_MODELS_NS)
  if (!settings) throw new Error('本地运行时尚未提供自定义模型配置')
  return { settings, providers: providersIn(settings.value), directory: directory.providers }
}

/** Only what has the right form: settings can be written by hand. */
function toEntry({ id, ...fields }: Fields): CustomModelEntry {
  // A field of the wrong type is left out and the model still appears; one without an id gets an
  // empty one.
  const { name, contextWindow, maxTokens, input, reasoningEfforts } = fields
  return {
    id: String(id ?? ''),
    ...(typeof name === 'string' && { name }),
    ...(typeof contextWindow === 'number' && { contextWindow }),
    ...(typeof maxTokens === 'number' && { maxTokens }),
    ...(Array.isArray(input) && { input }),
    ...((reasoningEfforts === false || isRecord(reasoningEfforts)) && { reasoningEfforts }),
  }
}

/**
 * Fails as a whole if the vault can't be read, since it would otherwise report stored keys as
 * missing.
 */
export async function listCustomProviders(
  runtime: ModelRuntime,
  vault: CustomModelVault,
): Promise<CustomProviderSnapshot> {
  const { settings, providers, directory } = await readCustomProviders(runtime)
  const keys = await vault.snapshot()
  // Services without a key name are left out of the question to the runtime.
  const names = Object.values(providers).map(keyNameOf).filter(Boolean)
  const known = await runtime.describeCredentials(names)
  const configured = new Set(known.filter((one) => one.configured).map(({ ref }) => ref))
  // The base layer is what came without the user, the user layer what was added or changed. A
  // service in both, such as an edited preset, isn't removable.
  const shipped = providersIn(settings.base)
  const own = providersIn(settings.user)

  // A key counts as configured if the vault has one under the name derived from the route, or if
  // the runtime knows one under the name in the settings.
  const summarize = ([route, fields]: [string, Fields]): CustomProviderSummary => ({
    route,
    displayName: textOr(fields.displayName, route),
    baseURL: textOr(fields.baseURL, ''),
    api: textOr(fields.api, ''),
    models: modelsIn(fields).map(toEntry),
    credentialConfigured:
      Boolean(keys[customCredentialRef(route)]) || configured.has(keyNameOf(fields)),
    removable: route in own && !(route in shipped),
  })
  // Services that the directory doesn't list under this namespace are not shown.
  const isLoaded = ([route]: [string, Fields]) =>
    directory.some(({ id, settingsNs }) => id === route && settingsNs === CUSTOM_MODELS_NS)
  // The taken routes cover more than the services shown: built-in ones, and stored ones that
  // aren't loaded. A new service can't use any of them.
  return {
    revision: settings.revision ?? null,
    secureStorageAvailable: await vault.available(),
    takenRoutes: [...new Set([...directory.map(({ id }) => id), ...Object.keys(providers)])],
    providers: Object.entries(providers).filter(isLoaded).map(summarize),
  }
}
