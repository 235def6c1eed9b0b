import { useIntervalFn } from '@vueuse/core'
import { onMounted, onUnmounted, watch } from 'vue'
import { useLegacyBridge } from '../classic/bridge/legacyBridge'
import { useUserStore } from '../account/useUserStore'
import { useTaskStore } from '../tasks/useTaskStore'

const RESYNC_MS = 30_000

/** Keeps the task list that of the signed-in account, whichever way the account changes. */
export function useTaskSync(): void {
  const tasks = useTaskStore()
  const user = useUserStore()
  const { events } = useLegacyBridge()
  const { keys } = events

  // Those who hear of a change before us may still have to write the list.
  const syncLater = () => void setTimeout(tasks.syncFromLegacy)

  const onPage: Array<[string | undefined, () => void]> = [
    [keys.TASKS_CHANGED, tasks.syncFromLegacy],
    [keys.CHAT_LOAD, syncLater],
    [keys.PAGE_CHANGED, syncLater],
  ]

  watch(() => user.userInfo, tasks.syncFromLegacy)
  useIntervalFn(tasks.syncFromLegacy, RESYNC_MS)
  onMounted(() => {
    tasks.syncFromLegacy()
    for (const [event, react] of onPage) events.on(event, react)
  })
  onUnmounted(() => {
    for (const [event, react] of onPage) events.off(event, react)
  })
}
