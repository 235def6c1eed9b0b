import { isRecord } from '../../src/shared/isRecord'

export type Layer = Record<string, unknown>

/** Only what the layer itself holds: a name may be one that every object knows. */
const partOf = (layer: Layer, name: string): Layer => {
  const part = Object.hasOwn(layer, name) ? layer[name] : undefined
  return isRecord(part) ? part : {}
}

export function withValue(layer: Layer, [name, ...below]: string[], value: unknown): Layer {
  const part = below.length > 0 ? withValue(partOf(layer, name!), below, value) : value
  return { ...layer, [name!]: part }
}

export function withoutValue(layer: Layer, [name, ...below]: string[]): Layer {
  if (!Object.hasOwn(layer, name!)) return layer
  if (below.length > 0) return { ...layer, [name!]: withoutValue(partOf(layer, name!), below) }
  return Object.fromEntries(Object.entries(layer).filter(([other]) => other !== name))
}

/** Records are joined part by part; anything else of the upper layer hides what lies below. */
export function laidOver(base: Layer, upper: Layer): Layer {
  const parts = Object.entries(upper).map(([name, value]) => [
    name,
    isRecord(value) ? laidOver(partOf(base, name), value) : value,
  ])
  return { ...base, ...Object.fromEntries(parts) }
}
