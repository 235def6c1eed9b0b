import { rebuildAttachmentBlocksFromTurn } from '../../composer/attachments/pastAttachments'
import type { ChatTurn } from '../../conversation/chatTurn'
import { t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import { showToast } from '../../ui/feedback'
import { encodeMaterialPath } from '../materials/materialPaths'
import type { InputSender } from './sendInput'
import type { CanvasChatState, CanvasExpert, SentAttachment } from './types'

/** Sends what was sent before, with its own card kind and expert, and its own view of the board. */
export function createTurnRepeater(
  state: CanvasChatState,
  { send }: Pick<InputSender, 'send'>,
  refreshExperts: () => Promise<void>,
) {
  const { store, experts, confirmedExpert, isBusy, session } = state

  async function expertOf({ expertId, expertName }: ChatTurn): Promise<CanvasExpert | undefined> {
    if (!expertId && !expertName) return undefined
    if (experts.value.length === 0) await refreshExperts()
    return (
      experts.value.find(({ id, name }) => id === expertId || name === expertName) ??
      confirmedExpert.value
    )
  }

  async function attachmentsOf(turn: ChatTurn): Promise<SentAttachment[]> {
    const attachments = await rebuildAttachmentBlocksFromTurn(turn, session.getSessionKey())
    return attachments.map(({ uri, mimeType, ...attachment }) => ({
      ...attachment,
      // Of the board's notes and cards a past keeps only the names.
      filePath: uri || encodeMaterialPath(attachment.name),
      mediaType: mimeType,
    }))
  }

  /** Without an id the last turn is meant. */
  async function regenerateTurn(turnId?: string): Promise<void> {
    if (isBusy.value) return showToast(t('canvas.chat.generating'))
    const turn = turnId ? store.turns.find(({ id }) => id === turnId) : store.turns.at(-1)
    if (!turn) return showToast(t('canvas.chat.turnNotFound'), 'error')
    const { content, canvasContext } = turn.userMessage
    const { cardSource } = turn
    const [attachments, expert] = await Promise.all([attachmentsOf(turn), expertOf(turn)])
    const message = content.trim()
    if (!message && attachments.length === 0 && !cardSource)
      return showToast(t('canvas.chat.noResendContent'), 'warning')
    const payload = { message, finalPrompt: message, attachments }
    await send({ payload, expert, cardSource, canvasContext })
  }

  return {
    regenerateTurn,

    async handleSwitchModelRetry(modelId: string): Promise<void> {
      const models = useToolbarStore()
      if (state.sessionTaskType.value === 'cloud') models.setSelectedModel(modelId)
      else if (
        models.localModelGroups.value.some(({ items }) => items.some(({ id }) => id === modelId))
      )
        models.setLocalSelectedModel(modelId)
      else return showToast(t('canvas.chat.modelNotInLocalDir'), 'warning')
      await regenerateTurn()
    },
  }
}
