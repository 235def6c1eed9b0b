import { onScopeDispose, ref, shallowRef } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'

const orNothing = (asked: string) => (error: unknown) => {
  console.warn(`[SkillPickerPopover] 读取${asked}失败`, error)
  return {}
}

/** The skills on this machine that tasks may use. */
export function useLocalSkills() {
  const infos = shallowRef<Record<string, LocalSkillInfo>>({})
  const defaultSlugs = shallowRef<ReadonlySet<string>>(new Set())
  const isLoaded = ref(false)
  let latest = 0

  async function load(): Promise<void> {
    const own = ++latest
    const { skill } = window.api
    const [all, states, defaults] = await Promise.all([
      skill.listLocalSkillInfos().catch(orNothing('本机技能')),
      skill.listEnabledStates().catch(orNothing('技能开关')),
      skill.listDefaultSlugs().catch(() => []),
    ])
    if (own !== latest) return
    const isEnabled = ([slug]: [string, unknown]) =>
      (states as Record<string, boolean>)[slug] !== false
    infos.value = Object.fromEntries(Object.entries(all).filter(isEnabled))
    defaultSlugs.value = new Set(defaults)
    isLoaded.value = true
  }

  function change(slug: string, changes: Partial<LocalSkillInfo>): void {
    const info = infos.value[slug]
    if (info) infos.value = { ...infos.value, [slug]: { ...info, ...changes } }
  }

  /** Shown at once, and taken back when the host refuses. */
  async function setPinned(slug: string, pinned: boolean): Promise<void> {
    const mark = (isPinned: boolean) => change(slug, { pinned: isPinned || undefined })
    mark(pinned)
    const { success } = await window.api.skill
      .setPinned({ skill_slug: slug, pinned })
      .catch(() => ({ success: false }))
    if (!success) mark(!pinned)
  }

  const stopListening = window.api.onDefaultSkillsInstalled(() => void load())
  onScopeDispose(() => {
    latest++
    stopListening()
  })

  return { infos, defaultSlugs, isLoaded, load, change, setPinned }
}
