/*
 * Holds what the next message will use and reports the user's choices to the caller. The choose
 * methods store the value first and then call onChosen, while values that come from the offers,
 * and a cleared skill, are stored silently.
 */
import { computed, ref, watch } from 'vue'
import type { ModelGroup } from '../../models/modelOptions'
import type { SkillChoice } from './menus/groupSkills'
import { useHomeMode } from './menus/useHomeMode'

export type ChoiceKind = 'selectMode' | 'selectModel' | 'selectSkill'

interface Offers {
  readonly initialMode: string
  readonly initialModel: string
  readonly modelGroups: ModelGroup[]
  readonly skills: SkillChoice[]
}

/** Mode, model and skill of the next message. Only what the user chooses is told. */
export function useChoices(offers: Offers, onChosen: (kind: ChoiceKind, id: string) => void) {
  // Passed as a function, so that a later change of the initial mode is noticed.
  const { mode, selectMode } = useHomeMode(() => offers.initialMode)

  const model = ref('')
  // The initial model wins, then the first of the first group, then the present one. Empty groups
  // thus leave the model as it is. It runs again when either offer changes.
  watch(
    () => [offers.initialModel, offers.modelGroups] as const,
    ([initial, groups]) => void (model.value = initial || groups[0]?.items[0]?.id || model.value),
    { immediate: true },
  )

  const selectedSkill = ref('')
  // Only the slug is stored, so the skill follows the current list and is undefined while the list
  // lacks it.
  const skill = computed(() => offers.skills.find(({ slug }) => slug === selectedSkill.value))

  return {
    mode,
    model,
    skill,
    chooseMode(id: string): void {
      selectMode(id)
      onChosen('selectMode', id)
    },
    chooseModel(id: string): void {
      model.value = id
      onChosen('selectModel', id)
    },
    chooseSkill(slug: string): void {
      selectedSkill.value = slug
      onChosen('selectSkill', slug)
    },
    clearSkill: () => void (selectedSkill.value = ''),
  }
}
