import { prepareLocalExpert } from '../../experts/delivery/prepareLocalExpert'
import { t } from '../../i18n'
import { showToast } from '../../ui/feedback'
import { composeMessage, messageOf } from '../prompt/composeMessage'
import type { MessageRequest } from '../prompt/composeMessage'
import { toExpertSnapshot } from '../prompt/corePrompts'
import type { SessionStart } from './startSession'
import type { TurnsOfCanvas } from './turnsOfCanvas'
import type {
  CanvasChatState,
  CanvasExpert,
  CanvasMessage,
  LearningInputSendPayload,
} from './types'

interface Delivery {
  expert?: CanvasExpert
  compose(): Promise<CanvasMessage>
  /** The message is whole, and its turn begins. */
  onTaken?(): void
}

/** Fails with a text for the user. Undefined for a cloud canvas, where plug-ins carry the persona. */
async function bindExpert(
  expert: CanvasExpert | undefined,
  isLocal: boolean,
): Promise<string | undefined> {
  if (!isLocal) return undefined
  if (!expert?.skillSlug) return ''
  const outcome = await prepareLocalExpert(toExpertSnapshot(expert))
  if (!outcome.ok) throw new Error(outcome.message)
  if (outcome.warnings.length > 0) showToast(outcome.warnings.join('；'), 'warning')
  return outcome.slug
}

/** Everything that goes to the canvas's agent as a message, one at a time. */
export function createInputSender(
  state: CanvasChatState,
  { ensureSession }: Pick<SessionStart, 'ensureSession'>,
  sendMessage: TurnsOfCanvas['sendMessage'],
) {
  const { isBusy, isPreparing, isPrompting, materials, cardMode } = state
  const { learningInputRef, confirmedExpert } = state

  let deliveries = 0

  /** Until the turn has begun, nothing of the composer is lost. */
  async function deliver({ expert, compose, onTaken }: Delivery): Promise<void> {
    const own = ++deliveries
    isPreparing.value = true
    try {
      // Why it could not start stands above the composer.
      if (!(await ensureSession())) return
      const slug = await bindExpert(expert, state.sessionTaskType.value === 'local')
      const message = await compose()
      // Another canvas may have taken the session meanwhile.
      if (!(await ensureSession()) || own !== deliveries) return
      // It turned out to be still at an answer.
      if (isPrompting.value) return showToast(t('canvas.chat.generating'))
      onTaken?.()
      await sendMessage(message, slug)
    } catch (error) {
      showToast((error as Error).message, 'error')
    } finally {
      if (own === deliveries) isPreparing.value = false
    }
  }

  async function compose(request: MessageRequest): Promise<CanvasMessage> {
    const { message, failedAttachments } = await composeMessage(state, request)
    for (const name of failedAttachments)
      showToast(`${t('chat.shell.input.uploadFailed')}: ${name}`, 'warning')
    return message
  }

  async function send(request: MessageRequest, onTaken?: () => void): Promise<void> {
    const { payload, expert, cardSource } = request
    if (!messageOf(payload) && payload.attachments.length === 0 && !cardSource) return
    if (isBusy.value) return showToast(t('canvas.chat.generating'))
    if (cardSource === 'critique' && !expert)
      return showToast(t('canvas.material.critiqueNeedExpertPanel'), 'warning')
    await deliver({ expert, compose: () => compose(request), onTaken })
  }

  return {
    send,

    /** Gives up a message that is still being made ready; it stays in the composer. */
    giveUp(): void {
      deliveries++
      isPreparing.value = false
    },

    async handleInputSend(payload: LearningInputSendPayload): Promise<void> {
      const sent = materials.value.map(({ id }) => id)
      const cardSource = cardMode.value || undefined
      await send({ payload, expert: confirmedExpert.value, cardSource }, () => {
        learningInputRef.value?.clearInput()
        cardMode.value = ''
        // What was added from the board meanwhile waits for the next message.
        materials.value = materials.value.filter(({ id }) => !sent.includes(id))
      })
    },

    /** Suggestions go as they are. */
    async handleSuggestClick(suggestion: string): Promise<void> {
      const text = suggestion.trim()
      if (!text) return
      if (isBusy.value) return showToast(t('canvas.chat.generating'))
      const expert = confirmedExpert.value
      await deliver({ expert, compose: async () => ({ text, finalPrompt: text, expert }) })
    },
  }
}

export type InputSender = ReturnType<typeof createInputSender>
