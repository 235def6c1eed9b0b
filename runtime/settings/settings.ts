import { createHash } from 'node:crypto'
import path from 'node:path'
import { readKept } from '../../src/files/readKept'
import { writeWhole } from '../../src/files/writeWhole'
import { isRecord } from '../../src/shared/isRecord'
import type { ModelCalls, SettingsChange, SettingsNamespace } from '../../src/shared/localRuntime'
import { failure } from '../failure'
import { laidOver, withoutValue, withValue } from './layers'
import type { Layer } from './layers'
import { SHIPPED } from './shipped'

const revisionOf = (user: Layer): string =>
  createHash('sha256').update(JSON.stringify(user)).digest('base64url').slice(0, 16)

function toNamespace(ns: string, user: Layer): SettingsNamespace {
  const { schema, base } = SHIPPED[ns]!
  return { ns, revision: revisionOf(user), schema, value: laidOver(base, user), base, user }
}

function apply(ns: string, user: Layer, { op, path: place, value }: SettingsChange): Layer {
  const [name = ''] = place
  if (!Object.hasOwn(SHIPPED[ns]!.schema.properties, name))
    throw failure('SETTING_UNKNOWN', `There is no setting "${name}" in ${ns}`)
  return op === 'set' ? withValue(user, place, value) : withoutValue(user, place)
}

/** The settings of a home. Its file holds the user's layer alone, and is read anew each time. */
export function createSettings(home: string) {
  const file = path.join(home, 'storages/settings.json')

  function readLayers(): Record<string, Layer> {
    const kept = readKept(file, isRecord, (error, aside) =>
      console.error(`The settings are damaged and begin anew: ${error.message} (${aside})`),
    )
    return Object.fromEntries(
      Object.entries(kept ?? {}).filter((entry): entry is [string, Layer] => isRecord(entry[1])),
    )
  }

  const read = (ns: string) => toNamespace(ns, readLayers()[ns] ?? {})

  return {
    read,

    describe(): { namespaces: SettingsNamespace[] } {
      const layers = readLayers()
      return { namespaces: Object.keys(SHIPPED).map((ns) => toNamespace(ns, layers[ns] ?? {})) }
    },

    /** All of the changes or none; refused when somebody else's came before. */
    mutate({ ns, ops, expectedRevision }: ModelCalls['settings/mutate']['args']) {
      if (!Object.hasOwn(SHIPPED, ns))
        throw failure('SETTINGS_UNKNOWN', `There are no settings named ${ns}`)
      const layers = readLayers()
      const before = layers[ns] ?? {}
      if (expectedRevision !== undefined && expectedRevision !== revisionOf(before))
        throw failure('SETTINGS_CONFLICT', 'revision conflict: the settings have changed')
      const user = ops.reduce((layer, change) => apply(ns, layer, change), before)
      writeWhole(file, JSON.stringify({ ...layers, [ns]: user }, null, 2))
      return toNamespace(ns, user)
    },
  }
}

export type Settings = ReturnType<typeof createSettings>
