import { computed, shallowRef } from 'vue'
import { useSkillInfos } from '../installed/useSkillInfos'

/** The skills on this machine that tasks may use. */
export function useLocalSkills() {
  const { skills, load: loadInfos, ...operations } = useSkillInfos()
  const states = shallowRef<Record<string, boolean>>({})
  const defaultSlugs = shallowRef<ReadonlySet<string>>(new Set())

  async function loadContext(): Promise<void> {
    const { skill } = window.api
    states.value = await skill.listEnabledStates().catch(() => ({}))
    defaultSlugs.value = new Set(await skill.listDefaultSlugs().catch(() => []))
  }

  return {
    ...operations,
    defaultSlugs,
    skills: computed(() =>
      skills.value.filter(({ skill_name }) => states.value[skill_name] !== false),
    ),
    /** The context first, or skills would be drawn that may not be chosen. */
    load: () => loadContext().then(loadInfos),
  }
}
