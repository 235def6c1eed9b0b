import { useEventListener } from '@vueuse/core'
import { onScopeDispose, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import type { EditorBoard } from '../types'
import { useConfirmation } from '../useConfirmation'

/** Sends what is under way before the editor is left, and asks before an answer of the agent is cut off. */
export function useLeaving({ persist, chatPanel }: EditorBoard, isShown: Ref<boolean>) {
  const isSaving = ref(false)
  const question = useConfirmation()
  /** The next account takes the editor away, with the question. */
  const isGone = new Promise<true>((resolve) => onScopeDispose(() => resolve(true)))

  async function save(): Promise<void> {
    persist.cancelDebounce()
    if (!persist.hasPendingChanges()) return
    isSaving.value = true
    try {
      await persist.waitForInstant()
      await persist.flushUntilClean()
    } finally {
      isSaving.value = false
    }
  }

  onBeforeRouteLeave(async () => {
    await save()
    const chat = chatPanel.value?.chat
    if (!chat?.isStreaming.value) return true
    // There is nothing to ask any more once the answer has ended.
    const stop = watch(chat.isStreaming, question.agree)
    const mayLeave = await Promise.race([question.ask(), isGone])
    stop()
    if (mayLeave && chat.isStreaming.value) void chat.handleAbort()
    return mayLeave
  })

  useEventListener(window, 'beforeunload', () => {
    if (!isShown.value) return
    persist.cancelDebounce()
    persist.beaconFlush()
  })

  // A name that is being typed counts as it stands.
  useEventListener(window, 'pagehide', () => {
    if (isShown.value) (document.activeElement as HTMLElement | null)?.blur()
  })

  return { isSaving, isLeaveAsked: question.isAsked, agreeToLeave: question.agree }
}
