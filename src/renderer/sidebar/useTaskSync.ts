import { useIntervalFn } from '@vueuse/core'
import { onMounted, onUnmounted } from 'vue'
import { useLegacyBridge } from '../app/legacyBridge'
import { useTaskStore } from '../tasks/useTaskStore'

const RESYNC_MS = 30_000

/** Keeps the task list that of the signed-in account, whichever way the account changes. */
export function useTaskSync(refreshUser: () => void): void {
  const tasks = useTaskStore()
  const { events } = useLegacyBridge()
  const { keys } = events

  function syncAll(): void {
    tasks.syncFromLegacy()
    refreshUser()
  }
  // Those who hear of a change before us may still have to write the list.
  const syncLater = () => void setTimeout(tasks.syncFromLegacy)

  const onPage: Array<[string | undefined, () => void]> = [
    [keys.TASKS_CHANGED, tasks.syncFromLegacy],
    [keys.AUTH_LOGIN, syncAll],
    [keys.AUTH_LOGOUT, syncAll],
    [keys.USER_SWITCHED, syncAll],
    [keys.CHAT_LOAD, syncLater],
    [keys.PAGE_CHANGED, syncLater],
  ]
  const fromHost = ['auth:login', 'user:switched']

  useIntervalFn(tasks.syncFromLegacy, RESYNC_MS)
  onMounted(() => {
    syncAll()
    for (const [event, react] of onPage) events.on(event, react)
    for (const event of fromHost) window.api?.events.on(event, syncAll)
  })
  onUnmounted(() => {
    for (const [event, react] of onPage) events.off(event, react)
    for (const event of fromHost) window.api?.events.off(event, syncAll)
  })
}
