import { watch } from 'vue'
import { userIdOf } from './compat/authEntry'
import { releaseKeptPages } from './keptPages'
import { pinia } from './pinia'
import { stopOutboxes } from '../canvasData/persist/outboxes'
import { useUserStore } from '../auth/useUserStore'
import { releaseAll } from '../conversation/sessions/workspaces'

/** The next account must neither see nor drive the conversations and canvases of this one. */
export function releaseOnAccountChange(): void {
  const user = useUserStore(pinia)
  let owner = ''
  const follow = (userId: string) => {
    // Whoever's sign-in has only expired comes back to them.
    if (!userId) return
    if (owner && owner !== userId) {
      releaseAll()
      stopOutboxes()
      void releaseKeptPages()
    }
    owner = userId
  }
  const userId = () => String(userIdOf(user.userInfo ?? undefined) ?? '')
  watch(userId, follow, { immediate: true, flush: 'sync' })
}
