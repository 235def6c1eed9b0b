import type { ModelCapabilities } from './modelCapabilities'
import { BUILTIN_MODEL_CAPABILITIES } from './builtinCapabilities'
import type { ModelCapabilityEntry } from './builtinCapabilities'

/** The same model under another gateway or date; empty when nothing is left to compare. */
const normalizeModelId = (id: string): string =>
  id
    .trim()
    .toLowerCase()
    .replace(/^.*\//s, '')
    .replace(/[@:]/g, '-')
    .replace(/-\d{4}-\d{2}-\d{2}$/, '')
    .replace(/-(\d{4,8}|latest)$/, '')
    .replace(/-+$/, '')

function findInCatalog(
  id: string,
  catalog: ModelCapabilityEntry[],
): ModelCapabilityEntry | undefined {
  const wanted = id.trim().toLowerCase()
  const normalized = normalizeModelId(id)
  return (
    catalog.find((entry) => entry.id.trim().toLowerCase() === wanted) ??
    (normalized ? catalog.find((entry) => normalizeModelId(entry.id) === normalized) : undefined)
  )
}

/** One entry decides alone: two sources may mean different versions of a model. */
export function matchCapabilities(
  id: string,
  catalog: ModelCapabilityEntry[] = [],
): ModelCapabilities | undefined {
  const entry = findInCatalog(id, catalog) ?? findInCatalog(id, BUILTIN_MODEL_CAPABILITIES)
  const { input = [], contextWindow = 0, maxTokens = 0 } = entry ?? {}
  const known: ModelCapabilities = {
    ...(input.length > 0 && { input: [...input] }),
    ...(contextWindow > 0 && { contextWindow }),
    ...(maxTokens > 0 && { maxTokens }),
  }
  return Object.keys(known).length > 0 ? known : undefined
}
