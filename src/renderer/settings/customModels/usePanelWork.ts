import { computed, ref } from 'vue'
import type { Ref } from 'vue'
import { failureReason } from './failureReason'

/** What the parts of the panel share: one thing is done at a time, and its outcome told in one place. */
export function usePanelWork(isLoading: Ref<boolean>) {
  /** Something is being written. */
  const busy = ref(false)
  /** A service is asked for its models. */
  const discovering = ref(false)
  const failure = ref('')
  const notice = ref('')

  async function run(flag: Ref<boolean>, work: () => Promise<void>, failed: string): Promise<void> {
    flag.value = true
    failure.value = ''
    notice.value = ''
    try {
      await work()
    } catch (error) {
      failure.value = failureReason(error) || failed
    } finally {
      flag.value = false
    }
  }

  return {
    busy,
    discovering,
    failure,
    notice,
    isFree: computed(() => !isLoading.value && !busy.value && !discovering.value),
    /** `failed` is told when the failure has no words of its own. */
    write: (work: () => Promise<void>, failed: string) => run(busy, work, failed),
    discover: (work: () => Promise<void>, failed: string) => run(discovering, work, failed),
  }
}

export type PanelWork = ReturnType<typeof usePanelWork>
