/*
 * Lists the model services that users may manage, filters the models on offer, and removes single
 * models or resets a whole service. Removal and reset share a path: they locate the service's
 * directory entry and settings, write against the revision just read, and then have the default
 * model repaired. The directory they read goes along to that repair, as a stand-by if the services
 * can't be listed again. The service list feeds the filter, which works without the runtime.
 */
import type { LocalModelService, ModelRemoval, ProviderReset } from '../../../shared/hostServices'
import { codeOf } from '../localRuntime/codedError'
import { CUSTOM_MODELS_NS } from './customProviders'
import { repairDefaultModel } from './defaultModel'
import type { ModelRuntime } from './modelRuntime'
import { modelsIn, namespaceOf, profileIn } from './providerProfile'

/** The services that users add, and the one that comes with the runtime. */
const MANAGED_NAMESPACES = [CUSTOM_MODELS_NS, 'llm-deepseek']

const isName = (value: unknown) => typeof value === 'string' && value !== ''
const isEmpty = (record: object) => Object.keys(record).length === 0

/** Also lists a service that has no models left, so that it can be reset. */
export async function listLocalModelServices(runtime: ModelRuntime): Promise<LocalModelService[]> {
  const [{ namespaces }, { providers }] = await Promise.all([
    runtime.describeSettings(),
    runtime.listProviders(),
  ])
  return providers.flatMap((entry) => {
    const namespace = namespaceOf(entry, namespaces)
    if (!namespace || !MANAGED_NAMESPACES.includes(namespace.ns)) return []
    const profile = profileIn(namespace.value, entry)
    // An entry with a path of its own but nothing stored there isn't set up; one that sits at the
    // root of its namespace is listed even when empty.
    if (entry.settingsPath?.length && isEmpty(profile)) return []
    const { displayName } = profile
    return {
      provider: entry.id,
      displayName: typeof displayName === 'string' && displayName ? displayName : entry.name,
      modelCount: modelsIn(profile).length,
      overridden: !isEmpty(profileIn(namespace.user, entry)),
      builtin: namespace.ns !== CUSTOM_MODELS_NS,
    }
  })
}

/** Leaves out what comes with the runtime until the user has set it up, and what has been emptied. */
export function offeredModels<Model extends { provider: string }>(
  models: Model[],
  services: LocalModelService[],
): Model[] {
  // Models of a provider that isn't among `services` stay, as only listed services can be hidden.
  const hidden = services.filter(({ modelCount, overridden }) => modelCount === 0 || !overridden)
  return models.filter((model) => hidden.every(({ provider }) => provider !== model.provider))
}

async function locate(runtime: ModelRuntime, provider: string) {
  const [{ namespaces }, { providers: directory }] = await Promise.all([
    runtime.describeSettings(),
    runtime.listProviders(),
  ])
  const entry = directory.find(({ id }) => id === provider)
  if (!entry?.settingsNs) throw new Error('该服务不支持在此操作')
  const namespace = namespaceOf(entry, namespaces)
  if (!namespace) throw new Error('本地运行时尚未提供该服务的配置')
  // An empty path means that the service's settings are the namespace itself.
  return { entry, namespace, directory, path: entry.settingsPath ?? [] }
}

async function takeModelOut(runtime: ModelRuntime, provider: string, model: string) {
  const { entry, namespace, directory, path } = await locate(runtime, provider)
  const models = modelsIn(profileIn(namespace.value, entry))
  // Stored ids may be other than text, so they are compared as text: a stored 7 is removed by "7".
  const kept = models.filter(({ id }) => String(id) !== model)
  const removed = kept.length < models.length
  // The list is written whole and so fits only the revision it was read at. A conflict is left to
  // the caller, which must read again before it writes.
  if (removed)
    await runtime.mutateSettings({
      ns: namespace.ns,
      ops: [{ op: 'set', path: [...path, 'models'], value: kept }],
      expectedRevision: namespace.revision,
      retryOnConflict: false,
    })
  return { directory, outcome: { removed, remaining: kept.length } }
}

export async function removeLocalModel(
  runtime: ModelRuntime,
  { provider, model }: { provider: string; model: string },
): Promise<ModelRemoval> {
  if (!isName(provider) || !isName(model)) throw new Error('模型参数无效')
  const takeOut = () => takeModelOut(runtime, provider, model)
  // Only a conflict gets a second try, and only one; a further failure reaches the caller.
  const { directory, outcome } = await takeOut().catch((error: unknown) => {
    if (codeOf(error) !== 'CONFLICT') throw error
    // From the list as it is now: the old one would wipe out what has come to it.
    return takeOut()
  })
  // Nothing was written, so the default needs no check.
  if (!outcome.removed) return outcome
  return { ...outcome, ...(await repairDefaultModel(runtime, directory)) }
}

/** Brings back what the runtime ships with; what the user added goes. */
export async function resetLocalProvider(
  runtime: ModelRuntime,
  { provider }: { provider: string },
): Promise<ProviderReset> {
  if (!isName(provider)) throw new Error('服务参数无效')
  const { entry, namespace, directory, path } = await locate(runtime, provider)
  // Without user changes there is nothing to undo, which makes a second reset harmless.
  if (isEmpty(profileIn(namespace.user, entry))) return { reset: false }
  // For a service at the root only `models` is unset, so the namespace's other settings stay.
  await runtime.mutateSettings({
    ns: namespace.ns,
    ops: [{ op: 'unset', path: path.length > 0 ? path : ['models'] }],
    expectedRevision: namespace.revision,
  })
  return { reset: true, ...(await repairDefaultModel(runtime, directory)) }
}
