import { t } from '../../i18n'
import { bindLocalExpert } from '../../sending/bindLocalExpert'
import type { Unsent } from '../../sending/unsent/createUnsent'
import { showToast } from '../../ui/feedback'
import type { CanvasMessage } from '../prompt/canvasMessage'
import { composeMessage } from '../prompt/composeMessage'
import { toExpertSnapshot } from '../prompt/corePrompts'
import type { SessionStart } from './startSession'
import type { TaskTypeChoice } from './taskTypeChoice'
import type { TurnsOfCanvas } from './turnsOfCanvas'
import type { CanvasChatState } from './types'

interface DeliveryParts {
  start: Pick<SessionStart, 'ensureSession'>
  settleTaskType: TaskTypeChoice['settleTaskType']
  sendMessage: TurnsOfCanvas['sendMessage']
  unsent: Unsent<CanvasMessage>
}

/** Brings messages to the canvas's agent, one at a time. */
export function createDelivery(state: CanvasChatState, parts: DeliveryParts) {
  const { isPreparing, isPrompting, sessionTaskType } = state
  const { start, settleTaskType, sendMessage, unsent } = parts
  let deliveries = 0

  return {
    /** Answers whether the turn of the message has begun; until then it is still its sender's. */
    async deliver(message: CanvasMessage, onBegin = () => {}): Promise<boolean> {
      const own = ++deliveries
      const isWanted = () => own === deliveries
      isPreparing.value = true
      try {
        const kept = await unsent.keep(message)
        settleTaskType(message.taskType)
        // Why it could not start stands above the composer.
        if (!(await start.ensureSession()) || !isWanted()) return false
        const expert = message.expert && toExpertSnapshot(message.expert)
        const expertSlug = await bindLocalExpert(expert, sessionTaskType.value)
        const composed = await composeMessage(state, message)
        // Another canvas may have taken the session meanwhile.
        if (!(await start.ensureSession()) || !isWanted()) return false
        // It turned out to be still at an answer.
        if (isPrompting.value) {
          showToast(t('canvas.chat.generating'))
          return false
        }
        onBegin()
        await unsent.deliver(kept, (onReceived) =>
          sendMessage({ ...composed, expertSlug, onReceived }),
        )
        return true
      } catch (error) {
        if (isWanted()) showToast((error as Error).message, 'error')
        return false
      } finally {
        if (isWanted()) isPreparing.value = false
      }
    },

    /** Gives up a message whose turn has not begun. */
    giveUp(): void {
      deliveries++
      isPreparing.value = false
    },
  }
}

export type Delivery = ReturnType<typeof createDelivery>
