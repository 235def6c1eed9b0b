import { t } from '../../i18n'
import type { CanvasPersist, DelayedChange } from '../../canvasData/persist/types'
import { showToast } from '../../ui'

const TEXTS: Partial<Record<DelayedChange, string>> = {
  createNode: 'canvas.errors.nodeCreateFailed',
  deleteNode: 'canvas.errors.deleteFailed',
  deleteEdge: 'canvas.errors.edgeDeleteFailed',
  scaffold: 'canvas.errors.frameworkApplyFailed',
}

/** The change stays on the board and goes out later; what moves and renames is kept without a word. */
export const reportDelays = (persist: CanvasPersist): void =>
  persist.onDelayed((change, msg) => {
    const text = TEXTS[change]
    if (text) showToast(t(text, { msg }), 'error')
  })
