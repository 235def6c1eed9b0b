import { onBeforeUnmount, onMounted } from 'vue'
import { GuestAction, HostAction, SOURCE_HOST } from '../../../shared/courseBridge'
import { isRecord } from '../../../shared/isRecord'
import { onBridgeMessage, postToParent } from '../courseBridge/courseBridge'
import { getLlmChannel } from '../courseBridge/llmChannel'
import type { LearningInputSendPayload } from '../workspace/types'
import { readPickedFiles } from './attachments/hostPickedFiles'
import type { PickedFile } from './attachments/hostPickedFiles'
import type { ChoiceKind } from './useChoices'

/** Within a course page, the composer tells the application around it what is chosen and sent. */
export function useCourseHost(isEmbedded: boolean, addPickedFile: (file: PickedFile) => void) {
  /** Of the pick that was asked for; any other answer is not ours. */
  let pickId = ''

  function onPicked(action: string, payload: unknown): void {
    if (action !== HostAction.FILE_PICK_RESULT || !isRecord(payload)) return
    if (!pickId || payload.pickId !== pickId) return
    pickId = ''
    readPickedFiles(payload).forEach(addPickedFile)
  }

  let stop = () => {}
  onMounted(() => {
    if (isEmbedded) stop = onBridgeMessage(SOURCE_HOST, onPicked)
  })
  onBeforeUnmount(() => stop())

  return {
    tellChoice(type: ChoiceKind, value: string): void {
      if (isEmbedded) postToParent(GuestAction.TOOLBAR_ACTION, { type, value })
    },
    tellSend(payload: LearningInputSendPayload): void {
      if (isEmbedded) postToParent(GuestAction.CHAT_SEND, { ...payload, autoSubmit: true })
    },
    /** False when the page opens its own file chooser. */
    askForFiles(): boolean {
      if (!isEmbedded || getLlmChannel() === 'cloud_agent') return false
      pickId = `pick_${Date.now()}_${Math.random().toString(36).slice(2, 8)}`
      postToParent(GuestAction.REQUEST_FILE_PICK, { pickId, multiple: true })
      return true
    },
  }
}
