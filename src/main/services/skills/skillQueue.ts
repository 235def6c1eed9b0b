const last = new Map<string, Promise<unknown>>()

/** On some disks two slugs that differ in letter case alone are one folder. */
const keyOf = (slug: string) => slug.toLowerCase()

/** Whatever changes a skill's folder takes its turn here, or two changes leave half of each. */
export async function inSkillQueue<T>(slug: string, change: () => Promise<T> | T): Promise<T> {
  const key = keyOf(slug)
  const turn = (last.get(key) ?? Promise.resolve()).then(change)
  const ended = turn.catch(() => {})
  last.set(key, ended)
  try {
    return await turn
  } finally {
    if (last.get(key) === ended) last.delete(key)
  }
}

/** For what must not wait for a download: undefined while the folder is being changed. */
export const inIdleSkillQueue = async <T>(
  slug: string,
  change: () => Promise<T>,
): Promise<T | undefined> => (last.has(keyOf(slug)) ? undefined : inSkillQueue(slug, change))

/** Always in the same order, so that two such changes don't wait for each other. */
export function inBothSkillQueues<T>(
  slugs: [string, string],
  change: () => Promise<T>,
): Promise<T> {
  const [first, second] = slugs.map(keyOf).sort() as [string, string]
  if (first === second) return inSkillQueue(first, change)
  return inSkillQueue(first, () => inSkillQueue(second, change))
}
