/** The skill store's record of a preset skill, as far as cloud injection needs it. */
interface SceneSkillRecord {
  userRemoved?: boolean
  cloud_synced_at?: unknown
  cloud_seen_at?: unknown
  cloud_removed_at?: unknown
}

interface SceneSkillStore {
  presetSlugs(): string[]
  hasTombstone(slug: string): boolean
  readMeta(slug: string): SceneSkillRecord | null
}

let store: SceneSkillStore = {
  presetSlugs: () => [],
  hasTombstone: () => false,
  readMeta: () => null,
}

/** The skill store gives this once it is there; until then no preset skill was ever offered. */
export function setSceneSkillStore(next: SceneSkillStore): void {
  store = next
}

const timeOf = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0)

function isSceneSkillCloudRemovedByUser(slug: string): boolean {
  if (!slug) return false
  if (store.hasTombstone(slug)) return true
  const meta = store.readMeta(slug)
  if (meta?.userRemoved === true) return true
  const removedAt = timeOf(meta?.cloud_removed_at)
  return (
    removedAt > 0 &&
    removedAt >= Math.max(timeOf(meta?.cloud_synced_at), timeOf(meta?.cloud_seen_at))
  )
}

/** Which preset skills a new cloud sandbox gets, and which of them the user has removed. */
export function getSceneSkillCloudInjectionPlan(): {
  sceneSlugs: string[]
  excludedSlugs: string[]
} {
  const sceneSlugs = store.presetSlugs()
  return { sceneSlugs, excludedSlugs: sceneSlugs.filter(isSceneSkillCloudRemovedByUser) }
}
