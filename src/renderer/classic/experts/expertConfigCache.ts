/*
 * Remembers expert configurations so that they are not requested each time. Published ones and
 * drafts live in separate maps, and `get` and `set` know only the published. `fetchAndCache`
 * answers from the map while an entry is young enough, otherwise asks `ExpertApi`, and falls back
 * to an old entry if that fails. Configurations are cloned on the way in and on the way out, so a
 * caller that changes its copy does not change the kept one.
 */
import { log } from '../text/hostLog'
import { positiveNumber } from './localExperts'
import type { ExpertChatConfig, ExpertId } from './skillItem'

const DEFAULT_MAX_AGE_MS = 5 * 60 * 1000

interface Entry {
  cfg: ExpertChatConfig
  fetchedAt: number
}

/**
 * The fallback is on unless it is set to false; `forceRefresh` skips the check of age but not the
 * fallback.
 */
interface FetchOptions {
  forceRefresh?: boolean
  draft?: boolean
  maxAgeMs?: number
  fallbackToCacheOnError?: boolean
}

const say = (line: string) => log(`[ExpertConfigCache] ${line}`)

const countSkills = ({ skills }: ExpertChatConfig) => (Array.isArray(skills) ? skills.length : 0)

/** 12 and "12" are one expert; those that exist only for a trial have names. */
const keyOf = (id: unknown): ExpertId | undefined =>
  positiveNumber(id) || (typeof id === 'string' && id.trim() ? id : undefined)

/** Keeps how conversations with experts are set up; callers get copies of their own. */
export function createExpertConfigCache() {
  const published = new Map<ExpertId, Entry>()
  const drafts = new Map<ExpertId, Entry>()

  const keep = (store: Map<ExpertId, Entry>, key: ExpertId, cfg: ExpertChatConfig) =>
    void store.set(key, { cfg: structuredClone(cfg), fetchedAt: Date.now() })

  return {
    // Pays no heed to age: an entry is given out until it is replaced or removed.
    get(id: ExpertId): ExpertChatConfig | undefined {
      const key = keyOf(id)
      const entry = key === undefined ? undefined : published.get(key)
      return entry && structuredClone(entry.cfg)
    },

    set(id: ExpertId, config: ExpertChatConfig): void {
      const key = keyOf(id)
      if (key === undefined) return
      keep(published, key, config)
      say(`set ${key} skills=${countSkills(config)}`)
    },

    invalidate(id: ExpertId): void {
      const key = keyOf(id)
      if (key === undefined) return
      // Both deletions run before either result is looked at; joined by `||` directly, the first
      // success would leave the draft in place.
      const [wasPublished, wasDraft] = [published.delete(key), drafts.delete(key)]
      if (wasPublished || wasDraft)
        say(`invalidate ${key} published=${wasPublished} draft=${wasDraft}`)
    },

    clearAll(): void {
      say(`clearAll ${published.size + drafts.size}`)
      published.clear()
      drafts.clear()
    },

    async fetchAndCache(id: ExpertId, options: FetchOptions = {}): Promise<ExpertChatConfig> {
      const { forceRefresh = false, draft = false, maxAgeMs = DEFAULT_MAX_AGE_MS } = options
      // Stricter than `get` and `set`: an expert with a name, such as 'trial', can be kept by
      // `set` but not fetched here.
      const key = positiveNumber(id)
      if (!key) throw new Error(`[ExpertConfigCache] 无效 expertId=${id}`)
      const store = draft ? drafts : published
      // Held across the request, so it can still stand in afterwards even if the map has changed
      // by then.
      const known = store.get(key)
      // An entry exactly as old as the limit still counts, so by default one of five minutes is a
      // hit and one a millisecond older is not.
      if (known && !forceRefresh && Date.now() - known.fetchedAt <= maxAgeMs) {
        say(`hit ${key}`)
        return structuredClone(known.cfg)
      }
      try {
        // Thrown inside the try, so that a kept entry can help out here too.
        if (!window.ExpertApi) throw new Error('ExpertApi.getExpertChatConfig 未就绪')
        const config = await window.ExpertApi.getExpertChatConfig(key, draft)
        // The only place where a draft is kept, since `ExpertApi` passes on published
        // configurations alone.
        keep(store, key, config)
        say(`fetched ${key} draft=${draft} skills=${countSkills(config)}`)
        return structuredClone(config)
      } catch (error) {
        say(`fetchAndCache 失败 ${key} draft=${draft}: ${(error as Error).message}`)
        if (!known || options.fallbackToCacheOnError === false) throw error
        say(`降级返回旧缓存 ${key} draft=${draft}`)
        // The entry keeps its old time, so a later call that finds it too old asks again.
        return structuredClone(known.cfg)
      }
    },
  }
}

export type ExpertConfigCache = ReturnType<typeof createExpertConfigCache>
