import { watch } from 'vue'
import { useUserStore } from '../account/useUserStore'
import { stopOutboxes } from '../canvasData/persist/outboxes'
import { releaseAll } from '../conversation/sessions/workspaces'
import { useToolbarStore } from '../models/useToolbarStore'
import { useSettingsStore } from '../preferences/useSettingsStore'
import { forgetChoices } from '../sidebar/userMenu/forgetChoices'
import { releaseKeptPages } from './keptPages'

/** The next account must neither see nor drive what this one has opened, nor find what it has chosen. */
function release(): void {
  releaseAll()
  stopOutboxes()
  void releaseKeptPages()
  useSettingsStore().clearModelCaches()
  forgetChoices()
  // The page may stay, and asks only when it opens.
  const { loadModels } = useToolbarStore()
  void loadModels()
  void loadModels('local')
}

export function releaseOnAccountChange(): void {
  const user = useUserStore()
  let owner = ''
  const follow = (userId: string) => {
    // Whoever's sign-in has only expired comes back to them.
    if (!userId) return
    if (owner && owner !== userId) release()
    owner = userId
  }
  watch(() => user.userId, follow, { immediate: true, flush: 'sync' })
}
