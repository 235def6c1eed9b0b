/*
 * Finds an earlier turn and sends it again. A turn whose message still waits unsent goes straight
 * back to the delivery; for another one, a message is rebuilt from what the turn recorded and sent
 * like a new one. Retrying an error and switching the model both end in the same repetition, which
 * is refused while the chat is busy.
 */
import { rebuildAttachmentBlocksFromTurn } from '../../composer/attachments/pastAttachments'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { ChatTurn } from '../../conversation/chatTurn'
import { t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import type { Unsent } from '../../sending/unsent/createUnsent'
import { showToast } from '../../ui/feedback'
import { decodeMaterialNodeId, encodeMaterialPath } from '../materials/materialPaths'
import type { CanvasMessage } from '../prompt/canvasMessage'
import type { Delivery } from './deliverMessage'
import type { InputSender } from './sendInput'
import type { CanvasChatState, CanvasExpert } from './types'

interface RepeaterParts extends Pick<InputSender, 'sendShown'>, Pick<Delivery, 'deliver'> {
  unsent: Unsent<CanvasMessage>
  refreshExperts(): Promise<void>
}

/** Sends what was sent before, with its own card kind, expert, files and view of the board. */
export function createTurnRepeater(state: CanvasChatState, parts: RepeaterParts) {
  const { store, experts, confirmedExpert, isBusy, session, sessionTaskType } = state
  const { sendShown, deliver, unsent, refreshExperts } = parts

  // A turn without an expert stays without one. Otherwise the list is fetched if it is empty, and
  // the first expert with the same id or the same name is taken; if none matches, the one
  // confirmed now steps in.
  async function expertOf({ expertId, expertName }: ChatTurn): Promise<CanvasExpert | undefined> {
    if (!expertId && !expertName) return undefined
    if (experts.value.length === 0) await refreshExperts()
    return (
      experts.value.find(({ id, name }) => id === expertId || name === expertName) ??
      confirmedExpert.value
    )
  }

  async function messageOf(turn: ChatTurn): Promise<CanvasMessage> {
    const { cardSource, cardStage = '', sourceImages = [], sourceImageNames = [] } = turn
    const { content, canvasContext = '' } = turn.userMessage
    const [past, expert] = await Promise.all([
      rebuildAttachmentBlocksFromTurn(turn, session.getSessionKey()),
      expertOf(turn),
    ])
    // Of the board's notes and cards a past keeps only the names.
    const isFile = ({ uri }: UploadedAttachment) => uri !== '' && !decodeMaterialNodeId(uri)
    // With an empty uri or one that decodes to a material, an entry is a card. It travels in the
    // board below and not among the attachments, and a card without a uri gets a path made from
    // its name.
    const cards = past.filter((one) => !isFile(one))
    const files = past.filter(isFile)
    return {
      prompt: content.trim(),
      attachments: files.map(({ uri, mimeType, ...file }) => ({
        ...file,
        filePath: uri,
        mediaType: mimeType,
      })),
      expert,
      cardSource,
      taskType: sessionTaskType.value,
      board: {
        stage: cardStage,
        context: canvasContext,
        sources: { images: sourceImages, names: sourceImageNames },
        pictures: [],
        cards: cards.map(({ name, uri }) => ({ name, filePath: uri || encodeMaterialPath(name) })),
      },
    }
  }

  /** Without an id the last turn is meant. */
  async function regenerateTurn(turnId?: string): Promise<void> {
    if (isBusy.value) return showToast(t('canvas.chat.generating'))
    const turns = unsent.among(store.turns)
    const turn = turnId ? turns.find(({ id }) => id === turnId) : turns.at(-1)
    if (!turn) return showToast(t('canvas.chat.turnNotFound'), 'error')
    // Compared by identity: the waiting entry has to hold the very turn object that was found
    // among the turns.
    const waiting = unsent.left.find((one) => one.turn === turn)
    // The kept message is used as it is, so nothing has to be rebuilt. Its entry is removed only
    // once the new turn begins; a delivery that fails before that leaves it waiting. Nobody awaits
    // the delivery here.
    if (waiting) return void deliver(waiting.message, () => unsent.remove(waiting))
    const message = await messageOf(turn)
    const { prompt, attachments, cardSource, board } = message
    // A single card is enough: without words and files, 0 + 1 is not 0, and the turn is sent. A
    // card kind alone will do as well.
    if (!prompt && attachments.length + board!.cards.length === 0 && !cardSource)
      return showToast(t('canvas.chat.noResendContent'), 'warning')
    await sendShown(message)
  }

  return {
    regenerateTurn,

    /** Of the turn that shows an error, by the id of that. */
    async retryTurn(blockId?: string): Promise<void> {
      // If no turn has the block, the id is undefined and regenerateTurn falls back to the last
      // turn.
      const isFailed = ({ blocks }: ChatTurn) => blocks.some(({ id }) => id === blockId)
      await regenerateTurn(unsent.among(store.turns).find(isFailed)?.id)
    },

    // The model is chosen before the last turn is repeated. A local one must be in one of the
    // model groups; otherwise a warning is shown and nothing is sent.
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
