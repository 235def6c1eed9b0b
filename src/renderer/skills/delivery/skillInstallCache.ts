import { clearConfirmedPluginLandings } from '../cloud/sandboxPlugins'

export type CapabilityKind = 'skill' | 'plugin'

/** Slugs of both kinds by the place that they are known for. */
function createSlugCache() {
  const places = new Map<string, Set<string>>()
  const keyOf = (kind: CapabilityKind, slug: string) => `${kind}:${slug}`
  return {
    list(place: string, kind: CapabilityKind): string[] {
      const prefix = keyOf(kind, '')
      return [...(places.get(place) ?? [])]
        .filter((key) => key.startsWith(prefix))
        .map((key) => key.slice(prefix.length))
    },
    add(place: string, slugs: string[], kind: CapabilityKind): void {
      if (!place) return
      const known = places.get(place) ?? new Set()
      for (const slug of slugs) if (slug) known.add(keyOf(kind, slug))
      places.set(place, known)
    },
    remove(place: string, slugs: string[], kind: CapabilityKind): void {
      for (const slug of slugs) places.get(place)?.delete(keyOf(kind, slug))
    },
    clear: () => places.clear(),
  }
}

/** By sandbox. */
const installed = createSlugCache()
/** By sandbox: what the backend didn't deliver, and is asked for again each time. */
const unavailable = createSlugCache()
/** By session of an agent, since each new one must be given its skills again. */
const applied = createSlugCache()

const sessionIn = (sandboxId: string, sessionId = '') =>
  sandboxId && sessionId && `${sandboxId}::${sessionId}`

export const getInstalledSlugs = (sandboxId: string, kind: CapabilityKind = 'skill') =>
  installed.list(sandboxId, kind)
export const rememberInstalledSlugs = (
  sandboxId: string,
  slugs: string[],
  kind: CapabilityKind = 'skill',
) => installed.add(sandboxId, slugs, kind)

export const getUnavailableSlugs = (sandboxId: string, kind: CapabilityKind = 'skill') =>
  unavailable.list(sandboxId, kind)
export const markUnavailableSlugs = (
  sandboxId: string,
  slugs: string[],
  kind: CapabilityKind = 'skill',
) => unavailable.add(sandboxId, slugs, kind)
export const clearUnavailableSlugs = (
  sandboxId: string,
  slugs: string[],
  kind: CapabilityKind = 'skill',
) => unavailable.remove(sandboxId, slugs, kind)

export const getAppliedSlugsForSession = (
  sandboxId: string,
  sessionId: string,
  kind: CapabilityKind = 'skill',
) => applied.list(sessionIn(sandboxId, sessionId), kind)
export const rememberAppliedSlugsForSession = (
  sandboxId: string,
  sessionId: string | undefined,
  slugs: string[],
  kind: CapabilityKind = 'skill',
) => applied.add(sessionIn(sandboxId, sessionId), slugs, kind)

/** Once a sandbox may no longer hold what it held. */
export function clearSkillInstallCache(): void {
  for (const cache of [installed, unavailable, applied]) cache.clear()
  clearConfirmedPluginLandings()
}
