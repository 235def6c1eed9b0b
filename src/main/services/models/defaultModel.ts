/*
 * Keeps the stored default, a provider and model pair in its own settings namespace, in step with
 * what the services list. One export clears the pair when it names a given route; the other reads
 * settings and directory together and rewrites the pair only if no listed model matches it. Both
 * write through one helper, which sets both fields or unsets both.
 */
import { messageOf } from '../../../shared/messageOf'
import type { ProviderDirectoryEntry } from '../localRuntime/settings/providerDirectory'
import type { SettingsNamespaceView, SettingsOp } from '../localRuntime/settings/zuvSettings'
import { hostLog } from '../log/hostLog'
import type { ModelRuntime } from './modelRuntime'
import { modelIdsIn, namespaceOf, profileIn } from './providerProfile'

const DEFAULT_MODEL_NS = 'agent-default-model'

const defaultIn = (namespaces: SettingsNamespaceView[]) =>
  namespaces.find(({ ns }) => ns === DEFAULT_MODEL_NS)?.value ?? {}

async function writeDefault(
  runtime: ModelRuntime,
  next?: { provider: string; model: string },
): Promise<void> {
  const ops = (['provider', 'model'] as const).map((name): SettingsOp =>
    next ? { op: 'set', path: [name], value: next[name] } : { op: 'unset', path: [name] },
  )
  await runtime.mutateSettings({ ns: DEFAULT_MODEL_NS, ops })
}

/** After a service was removed. */
export async function forgetDefaultOf(runtime: ModelRuntime, route: string): Promise<void> {
  const { namespaces } = await runtime.describeSettings()
  if (defaultIn(namespaces).provider === route) await writeDefault(runtime)
}

/** Moves a default that no service lists any more to the first model there is; answers that one. */
async function ensureDefaultModel(
  runtime: ModelRuntime,
  namespaces: SettingsNamespaceView[],
  directory: ProviderDirectoryEntry[],
): Promise<string | undefined> {
  // Flattened in directory order, so the fallback is the first model of the first service that has
  // one. Empty ids are dropped before they can become the default.
  const listed = directory.flatMap((entry) =>
    modelIdsIn(profileIn(namespaceOf(entry, namespaces)?.value, entry))
      .filter(Boolean)
      .map((model) => ({ provider: entry.id, model })),
  )
  const current = defaultIn(namespaces)
  const isListed = listed.some(
    ({ provider, model }) => provider === current.provider && model === current.model,
  )
  if (isListed) return undefined
  // With nothing listed `first` is undefined: the default is then unset, and the caller reports no
  // switch.
  const [first] = listed
  await writeDefault(runtime, first)
  return first?.model
}

/** The models have changed by now, so a default that can't be checked fails nothing. */
export async function repairDefaultModel(
  runtime: ModelRuntime,
  lastDirectory: ProviderDirectoryEntry[],
): Promise<{ defaultModelSwitchedTo?: string }> {
  try {
    // A failed listing falls back to the directory that the caller read earlier; an empty one
    // would make the default look unlisted and clear it.
    const [{ namespaces }, directory] = await Promise.all([
      runtime.describeSettings(),
      runtime.listProviders().then(
        ({ providers }) => providers,
        () => lastDirectory,
      ),
    ])
    const moved = await ensureDefaultModel(runtime, namespaces, directory)
    return moved === undefined ? {} : { defaultModelSwitchedTo: moved }
  } catch (error) {
    hostLog.warn('[localModels] the default model was not checked:', messageOf(error))
    return {}
  }
}
