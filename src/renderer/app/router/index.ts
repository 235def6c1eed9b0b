import { createRouter, createWebHashHistory } from 'vue-router'
import { pageNamed, routes } from '../pages'
import { ensureLegacyBridge } from '../compat/shellShims'
import { shownTask } from '../../tasks/shownTask'
import { reportBusiness } from '../../reporting/bizTracker'
import { guard, nameOf } from './guard'
import { syncRoutingState } from './syncRoutingState'

export const router = createRouter({ history: createWebHashHistory(), routes })

ensureLegacyBridge(router)
router.beforeEach(guard)
router.afterEach((target, _from, failure) => {
  const page = nameOf(target)
  // A page that loads slowly may be given up for another, which is then the one shown.
  if (!page || failure) return
  ensureLegacyBridge(router)
  syncRoutingState(page)
  shownTask.value = page === 'chat' ? String(target.query.sessionId ?? '') : ''
  const board = pageNamed(page)?.board
  if (board) reportBusiness({ name: 'page_view', board })
})
