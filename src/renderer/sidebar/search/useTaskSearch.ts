import { computed, ref, watch } from 'vue'
import { matchesQuery } from '../../tasks/filterTasks'
import { useTaskStore } from '../../tasks/useTaskStore'

/** All tasks that match, newest first, with one of them highlighted. */
export function useTaskSearch() {
  const tasks = useTaskStore()
  const query = ref('')
  const activeIndex = ref(0)

  const recentTasks = computed(() =>
    tasks.tasks
      .filter((task) => matchesQuery(task, query.value))
      .sort((one, other) => (other.updatedAt || 0) - (one.updatedAt || 0)),
  )

  watch(recentTasks, ({ length }) => {
    if (activeIndex.value >= length) activeIndex.value = Math.max(0, length - 1)
  })

  /** One row down or up, round the ends. */
  function move(step: 1 | -1): void {
    const { length } = recentTasks.value
    if (length > 0) activeIndex.value = (activeIndex.value + step + length) % length
  }

  return { query, activeIndex, recentTasks, move }
}
