import { isRecord } from '../../../../shared/isRecord'
import { createModelConfiguration } from '../../localRuntime/instance/modelConfiguration'
import type { CallRpc } from '../../localRuntime/sessions/zuvSession'
import type { Fields } from '../../localRuntime/settings/records'
import type { SettingsMutation } from '../../localRuntime/settings/zuvSettings'

interface Namespace {
  revision: number
  base: Fields
  user: Fields
}

const join = (base: Fields, user: Fields): Fields => {
  const merged = { ...base }
  for (const [name, value] of Object.entries(user)) {
    const below = merged[name]
    merged[name] = isRecord(below) && isRecord(value) ? join(below, value) : value
  }
  return merged
}

function apply(layer: Fields, { op, path, value }: SettingsMutation['ops'][number]): void {
  const parent = path.slice(0, -1).reduce((at: Fields, name) => (at[name] ??= {}) as Fields, layer)
  if (op === 'set') parent[path.at(-1)!] = value
  else delete parent[path.at(-1)!]
}

/** For tests: a runtime that keeps settings in memory and refuses outdated changes, as the real one does. */
export function createFakeModelRuntime(layers: Record<string, Partial<Namespace>> = {}) {
  const namespaces = new Map<string, Namespace>()
  for (const ns of ['llm-pi-ai', 'llm-deepseek', 'agent-default-model'])
    namespaces.set(ns, { revision: 1, base: {}, user: {}, ...layers[ns] })
  /** What the next requests of a method do first, such as failing. */
  const hindrances = new Map<string, () => void>()

  const view = (ns: string) => {
    const { base, user, revision } = namespaces.get(ns)!
    return structuredClone({ ns, revision, base, user, value: join(base, user) })
  }

  function mutate({ ns, ops, expectedRevision }: SettingsMutation) {
    const namespace = namespaces.get(ns)!
    if (expectedRevision !== namespace.revision) throw new Error('revision conflict')
    for (const op of ops) apply(namespace.user, structuredClone(op))
    namespace.revision++
    return view(ns)
  }

  function listProviders() {
    const { providers = {} } = view('llm-pi-ai').value as { providers?: Record<string, Fields> }
    const added = Object.entries(providers).map(([id, { displayName }]) => ({
      id,
      name: displayName,
      settingsNs: 'llm-pi-ai',
      settingsPath: ['providers', id],
    }))
    return { providers: [...added, { id: 'deepseek', settingsNs: 'llm-deepseek' }] }
  }

  const methods: Record<string, (args: any) => unknown> = {
    'settings/describe': () => ({ namespaces: [...namespaces.keys()].map(view) }),
    'settings/mutate': mutate,
    'credentials/describe': () => ({}),
    'llm/listConfigurableProviders': listProviders,
    'llm/listProviders': listProviders,
  }
  const call = async (method: string, args: object) => {
    const hinder = hindrances.get(method)
    hindrances.delete(method)
    hinder?.()
    return methods[method]!(args)
  }

  return {
    valueOf: (ns: string) => view(ns).value,
    mutate,
    beforeNext: (method: string, hinder: () => void) => void hindrances.set(method, hinder),
    runtime: {
      ...createModelConfiguration(call as CallRpc),
      syncCustomCredentials: async () => {},
      withModelConfiguration: <T>(operation: () => Promise<T>) => operation(),
    },
  }
}
