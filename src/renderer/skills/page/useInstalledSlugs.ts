import { computed, shallowRef } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { isDefaultHiddenSkill } from '../../../shared/skills'

/** What the market's page needs to know of the skills on this machine. */
export function useInstalledSlugs() {
  const infos = shallowRef<Record<string, Pick<LocalSkillInfo, 'user_modified'>>>({})
  const isKnown = shallowRef(false)

  async function refresh(): Promise<void> {
    try {
      infos.value = await window.api.skill.listLocalSkillInfos()
      isKnown.value = true
    } catch (error) {
      console.warn('[skillsPage] 读取已安装技能失败', error)
      isKnown.value = false
    }
  }

  return {
    refresh,
    /** As the market has it: a skill that the user changed can be added again. */
    isInstalled: (slug: string) => {
      const info = infos.value[slug]
      return info !== undefined && info.user_modified !== true
    },
    /** Undefined when there is none to speak of. */
    count: computed(() => {
      const shown = Object.keys(infos.value).filter((slug) => !isDefaultHiddenSkill(slug))
      return (isKnown.value && shown.length) || undefined
    }),
  }
}
