/*
 * Follows the canvas that a conversation is mapped to and opens it. When the mapping changes or an
 * offline spell ends, the mapped id is checked with the backend, and a cached title stands in
 * until the answer comes. That result and the state of the organising tasks decide below which
 * turn the card stands. goToCanvas asks the backend once more before it routes to the editor.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import {
  bumpCanvasEditorAccessToken,
  clearCanvasEditorCachePermit,
} from '../../../canvas/editorMemory'
import { isCanvasNotFoundError } from '../../../canvasData/canvasRequest'
import { getCanvasDetail } from '../../../canvasData/canvasRequests'
import { findLastOrganizedTurnId } from '../../../conversation/prompts/organizePrompt'
import { readCanvasMeta, writeCanvasMeta } from '../../../conversation/workspace/cache/canvasMeta'
import { t } from '../../../i18n'
import { reportBusiness } from '../../../reporting/bizTracker'
import { showToast } from '../../../ui/feedback'
import type { Conversation } from '../../useConversation'
import { getMappedCanvasId, getOrganizeCursor } from '../canvasMapping'
import { findLastCanvasTurnId } from '../plan/turnPlans'
import { isOrganizing, isWritingCanvas, latestCanvasTurn } from '../run/organizingTasks'

/** The way from a conversation to its canvas, which stands below the turn that was organised last. */
export function useCanvasJump({ taskId, workspace, state }: Conversation) {
  const { turns, isPrompting } = workspace
  const router = useRouter()
  /** Known to exist, as far as that can be asked. */
  const canvas = shallowRef<{ id: number; title: string }>()
  const isOpening = ref(false)
  let asked = 0

  async function verify(): Promise<void> {
    // Each call takes a new number, and an answer that comes after a later call has begun is
    // dropped, so a slow reply can't bring back an old canvas.
    const own = ++asked
    const id = getMappedCanvasId(taskId)
    if (canvas.value?.id !== id) canvas.value = undefined
    if (!id) return
    const cached = await readCanvasMeta(taskId)
    const known = { id, title: cached?.id === id ? cached.title : '' }
    // Shown before the backend has answered, which may take long.
    if (own === asked && known.title) canvas.value ??= known
    // Only a not-found error takes the canvas away; after any other failure it stays, with an
    // empty title if the cache held none for this id.
    const found = await getCanvasDetail(id).then(
      ({ title }) => ({ id, title }),
      (error: unknown) => (isCanvasNotFoundError(error) ? undefined : known),
    )
    if (own !== asked) return
    canvas.value = found
    if (found?.title) void writeCanvasMeta(taskId, found)
  }
  watch(() => getMappedCanvasId(taskId), verify, { immediate: true })
  watch(state, (_, before) => void (before === 'offline' && verify()))

  const organizedTurn = computed(() => {
    const latest = latestCanvasTurn(taskId)
    // The latest turn may have left the conversation; then the plans in the turns decide, and
    // after them the cursor.
    if (turns.some(({ id }) => id === latest)) return latest
    return findLastCanvasTurnId(turns) ?? findLastOrganizedTurnId(turns, getOrganizeCursor(taskId))
  })
  const isWriting = computed(() => isWritingCanvas(taskId))

  return {
    /** Below which turn the card stands; undefined while there is none. */
    place: computed(() => {
      // While a canvas is being written the card needs no known canvas; otherwise it needs one,
      // and waits until prompting and organising are over.
      const isIdle = !isPrompting.value && !isOrganizing(taskId)
      return isWriting.value || (isIdle && canvas.value) ? organizedTurn.value : undefined
    }),
    isWriting,
    isOpening,
    title: computed(() => canvas.value?.title ?? ''),

    async goToCanvas(): Promise<void> {
      // Taken before the wait, so that the canvas that was checked is also the one opened.
      const { id } = canvas.value ?? {}
      if (!id || isOpening.value) return
      isOpening.value = true
      try {
        await getCanvasDetail(id)
      } catch (error) {
        if (isCanvasNotFoundError(error)) showToast(t('chat.page.canvasNotFound'), 'warning')
        else showToast(t('chat.page.canvasJumpFailed'), 'error')
        return
      } finally {
        isOpening.value = false
      }
      // A kept editor would show the board as it was.
      clearCanvasEditorCachePermit()
      bumpCanvasEditorAccessToken()
      reportBusiness({ name: 'chat_open_canvas_file', canvas_id: String(id) })
      void router.push({ name: 'canvas-editor', params: { id } })
    },
  }
}
