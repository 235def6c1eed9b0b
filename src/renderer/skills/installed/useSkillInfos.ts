/*
 * Keeps the machine's skills in one map by slug and hands out a list derived from it. A load joins
 * two host answers into a new map, while pinning, changes and removals replace single entries
 * between loads. Nothing is read until load is called or the host reports that default skills were
 * installed. Call it inside an effect scope, whose end stops the listener.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { describeInPageLanguage } from './describeInPageLanguage'

/** The skills on this machine, as the host last told them. */
export function useSkillInfos() {
  const infos = shallowRef<Record<string, LocalSkillInfo>>({})
  const isLoaded = ref(false)
  const hasFailed = ref(false)
  // Number of the newest load. When loads 1 and 2 overlap and 1 answers last, it finds 2 here and
  // writes nothing, not even its failure.
  let latest = 0

  async function load(): Promise<void> {
    const own = ++latest
    try {
      const [all, early] = await Promise.all([
        window.api.skill.listLocalSkillInfos(),
        window.api.skill.listPinnedSlugs().catch(() => ({ pinned: [] })),
      ])
      if (own !== latest) return
      // Pinned before they were installed.
      for (const slug of early.pinned) if (all[slug]) all[slug].pinned = true
      infos.value = all
      hasFailed.value = false
    } catch (error) {
      if (own !== latest) return
      console.warn('[skills] 读取本机技能失败', error)
      hasFailed.value = true
    }
    // Set after a failure too: it says that a load has ended, and hasFailed says how.
    isLoaded.value = true
  }

  /** What is known to have changed needn't be asked for. */
  function change(slug: string, changes: Partial<LocalSkillInfo>): void {
    const info = infos.value[slug]
    // A shallowRef doesn't notice writes inside its value, so the map is replaced. An unknown slug
    // is ignored.
    if (info) infos.value = { ...infos.value, [slug]: { ...info, ...changes } }
  }

  /** Shown at once, and taken back when the host refuses. */
  async function setPinned(slug: string, pinned: boolean): Promise<boolean> {
    const mark = (isPinned: boolean) => change(slug, { pinned: isPinned || undefined })
    mark(pinned)
    const { success } = await window.api.skill
      .setPinned({ skill_slug: slug, pinned })
      .catch(() => ({ success: false }))
    if (!success) mark(!pinned)
    return success
  }

  const stopListening = window.api.onDefaultSkillsInstalled(() => void load())
  onScopeDispose(() => {
    // Makes a load that is still under way stale, so it writes nothing after the scope has ended.
    latest++
    stopListening()
  })

  return {
    skills: computed(() => Object.values(infos.value).map(describeInPageLanguage)),
    isLoaded,
    hasFailed,
    load,
    change,
    setPinned,
    remove(slug: string): void {
      const { [slug]: _gone, ...others } = infos.value
      infos.value = others
    },
  }
}

export type SkillInfos = ReturnType<typeof useSkillInfos>
