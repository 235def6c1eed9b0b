/*
 * Answers what is known of model ids from a catalogue that the local runtime's providers supply.
 * The first look-up with a usable id starts the load, and later ones reuse its promise, which is
 * shared state of the created object. If the runtime or its provider list can't be had, that
 * look-up goes on with an empty catalogue and the next one loads anew.
 */
import type { ModelCapabilities } from '../../../shared/modelCapabilities'
import type { ModelCapabilityEntry } from '../../../shared/builtinCapabilities'
import { CUSTOM_MODELS_NS } from './customProviders'
import { matchCapabilities } from '../../../shared/matchCapabilities'

interface CatalogRequest {
  settingsNs: string
  provider: string
  timeoutMs?: number
}

/** What is asked of the local runtime. */
interface CapabilityRuntime {
  listProviders(): Promise<{ providers: Array<{ id: string; settingsNs?: string }> }>
  catalogModels(request: CatalogRequest): Promise<ModelCapabilityEntry[]>
}

interface ModelCapabilitiesOptions {
  getRuntime(): Promise<CapabilityRuntime>
  timeoutMs?: number
}

const distinct = (texts: string[]) => [...new Set(texts.filter(Boolean))]

export function createModelCapabilities({ getRuntime, timeoutMs }: ModelCapabilitiesOptions) {
  let loading: Promise<ModelCapabilityEntry[]> | undefined

  async function load(): Promise<ModelCapabilityEntry[]> {
    const runtime = await getRuntime()
    const { providers } = await runtime.listProviders()
    // Providers that name no namespace are asked too, under the one for custom models.
    const routes = providers.filter(
      ({ settingsNs }) => !settingsNs || settingsNs === CUSTOM_MODELS_NS,
    )
    // Settled one by one, so a provider that fails only leaves its own models out; the others keep
    // the providers' order.
    const answers = await Promise.allSettled(
      distinct(routes.map(({ id }) => id)).map((provider) =>
        runtime.catalogModels({
          settingsNs: CUSTOM_MODELS_NS,
          provider,
          ...(timeoutMs !== undefined && { timeoutMs }),
        }),
      ),
    )
    return answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
  }

  /** The runtime may be there by the next time. */
  function forget(): ModelCapabilityEntry[] {
    loading = undefined
    return []
  }

  return {
    /** Never fails: what isn't known has no key in the answer. */
    async lookup(ids: string[]): Promise<Record<string, ModelCapabilities>> {
      const wanted = distinct(ids.map((id) => id.trim()))
      if (wanted.length === 0) return {}
      // The promise is stored before anything is awaited, so look-ups made meanwhile join the same
      // load.
      const catalog = await (loading ??= load().catch(forget))
      return Object.fromEntries(
        wanted.flatMap((id) => {
          const known = matchCapabilities(id, catalog)
          return known ? [[id, known]] : []
        }),
      )
    },
  }
}
