import { t } from '../../i18n'
import { dropMessage, named } from '../../sending/unsent/keptMessages'
import { showToast } from '../../ui/feedback'
import { decodeMaterialNodeId } from '../materials/materialPaths'
import { viewBoard } from '../prompt/boardView'
import type { CanvasMessage } from '../prompt/canvasMessage'
import type { Delivery } from './deliverMessage'
import type { CanvasChatState, LearningInputSendPayload, SentAttachment } from './types'

/** What was chosen on the board goes with the view of it. */
const isFile = ({ filePath }: SentAttachment) => !decodeMaterialNodeId(filePath)

/** Says which of the files no agent can read, and answers the others. */
function takeReadable(attachments: SentAttachment[]): SentAttachment[] {
  return attachments.filter(isFile).flatMap(({ name, size, type, filePath, uploadError }) => {
    if (filePath && !uploadError) return { name, size, type, filePath }
    showToast(`${t('chat.shell.input.uploadFailed')}: ${name}`, 'warning')
    return []
  })
}

/** Sends what the user writes beside the canvas, and what they send again. */
export function createInputSender(state: CanvasChatState, { deliver }: Delivery) {
  const { session, isBusy, sessionTaskType, confirmedExpert } = state
  const { materials, cardMode, learningInputRef } = state
  /** The message whose words still stand in the composer. */
  let standing: string[] = []
  let isOver = false

  /** Tells the user why nothing can be sent. */
  function refuse({ cardSource, expert }: Partial<CanvasMessage> = {}): boolean {
    if (isBusy.value) showToast(t('canvas.chat.generating'))
    else if (cardSource === 'critique' && !expert)
      showToast(t('canvas.material.critiqueNeedExpertPanel'), 'warning')
    else return false
    return true
  }

  /** What is on the screen already; it need not be kept when it can't go out. */
  async function sendShown(message: CanvasMessage): Promise<void> {
    if (refuse(message)) return
    if ((await deliver(message)) || isOver) return
    void dropMessage(session.getSessionKey(), message.id!)
  }

  return {
    sendShown,

    async handleInputSend(payload: LearningInputSendPayload): Promise<void> {
      const prompt = (payload.message || payload.finalPrompt).trim()
      const cardSource = cardMode.value || undefined
      const expert = confirmedExpert.value
      if (!prompt && payload.attachments.length === 0 && !cardSource) return
      if (refuse({ cardSource, expert })) return
      const sent = materials.value.map(({ id }) => id)
      const message = named<CanvasMessage>({
        prompt,
        attachments: takeReadable(payload.attachments),
        expert,
        cardSource,
        taskType: sessionTaskType.value,
        board: viewBoard(state),
        replaces: standing,
      })
      standing = [message.id]
      await deliver(message, () => {
        standing = []
        learningInputRef.value?.clearInput()
        cardMode.value = ''
        // What was added from the board meanwhile waits for the next message.
        materials.value = materials.value.filter(({ id }) => !sent.includes(id))
      })
    },

    /** Suggestions go as they are. */
    async handleSuggestClick(suggestion: string): Promise<void> {
      const prompt = suggestion.trim()
      const taskType = sessionTaskType.value
      if (prompt)
        await sendShown({ prompt, attachments: [], expert: confirmedExpert.value, taskType })
    },

    /** Only what the user has left in the composer is worth keeping. */
    end(): void {
      isOver = true
      const composer = learningInputRef.value
      if (!composer || composer.getEditorText().trim() || composer.getAttachments().length > 0)
        return
      for (const id of standing) void dropMessage(session.getSessionKey(), id)
    },
  }
}

export type InputSender = ReturnType<typeof createInputSender>
