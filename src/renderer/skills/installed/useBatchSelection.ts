/*
 * Keeps the picked slugs in a set and derives the selected skills from the list on show. A picked
 * skill that leaves that list is no longer selected, but its slug stays picked and counts again
 * when it returns.
 */
import { computed, ref } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'

/** Picks several skills, always in the order in which they are shown. */
export function useBatchSelection(shown: () => LocalSkillInfo[]) {
  const active = ref(false)
  const picked = ref(new Set<string>())
  const selected = computed(() => shown().filter(({ skill_name }) => picked.value.has(skill_name)))
  const allSelected = computed(
    () => selected.value.length > 0 && selected.value.length === shown().length,
  )

  return {
    active,
    selected,
    allSelected,
    isPicked: (slug: string) => picked.value.has(slug),
    pick(slug: string): void {
      // The delete answers whether the slug was there, so one call both unpicks and tells if it
      // must be added.
      if (!picked.value.delete(slug)) picked.value.add(slug)
    },
    toggleAll(): void {
      const all = allSelected.value ? [] : shown().map(({ skill_name }) => skill_name)
      picked.value = new Set(all)
    },
    toggle(): void {
      active.value = !active.value
      picked.value = new Set()
    },
  }
}

export type BatchSelection = ReturnType<typeof useBatchSelection>
