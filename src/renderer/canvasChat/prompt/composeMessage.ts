/*
 * Turns a message and its board into the prompt for the agent and the data for the chat bubble.
 * `composeMessage` first waits for fresh addresses of board and attachments, then hands copies to
 * `writeMessage`, which works without waiting. There the mode decides on local wording, and the
 * presence of a board decides whether anything is put around the words.
 */
import { decoded } from '../../../shared/decoded'
import { ensureSignedUrl } from '../../canvasData/assets/signedUrls'
import { buildAttachmentUrlPrefix } from '../../composer/attachments/attachmentAddresses'
import { buildAttachmentSendPayload } from '../../composer/attachments/sendPayload'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { CanvasChatState, ComposedMessage, SentAttachment } from '../workspace/types'
import { withFreshAddresses } from './boardView'
import { canvasTemplates, wrapContext } from './canvasContext'
import type { CanvasMessage } from './canvasMessage'
import { buildCardPrompt, buildUserQueryPrompt, expertSuffix } from './corePrompts'

/** What is attached on this machine lies in the canvas's own folder, from which the page shows it. */
const relativePathOf = (uri: string) => /^file:.*\/(attachments\/[^/]+)$/.exec(uri)?.[1]

const toUploaded = (attachment: SentAttachment): UploadedAttachment => {
  const { name, size = 0, type, filePath: uri = '', mediaType: mimeType } = attachment
  const relativePath = relativePathOf(uri)
  return {
    name,
    size,
    type,
    uri,
    mimeType,
    ...(relativePath && { relativePath: decoded(relativePath) }),
  }
}

/** Puts around the user's words all that the agent has to know of canvas, materials and expert. */
export function writeMessage(
  state: CanvasChatState,
  message: CanvasMessage,
  mode = state.sessionTaskType.value,
): ComposedMessage {
  const { prompt: text, expert, cardSource, board } = message
  const { id: expertId, name: expertName, avatar: expertAvatar, desc: expertRole } = expert ?? {}
  const face = { expertId, expertAvatar, expertRole }
  // Without a board the words are the whole prompt, and neither attachments nor the expert's
  // suffix are added.
  if (!board) return { userInput: text, finalPrompt: text, expertName, turnMeta: face }
  const isLocal = mode === 'local'
  const place = { mode, sessionKey: state.session.getSessionKey(), model: state.modelId() }
  // Attachments and board pictures are prepared apart because the result orders them differently:
  // the bubble shows pictures first, the agent's blocks start with attachments.
  const attached = buildAttachmentSendPayload(message.attachments.map(toUploaded), '', place)
  const pictures = buildAttachmentSendPayload(board.pictures, '', place)
  const { stage, sources, context } = board
  const query = { message: text, expertName, sources }
  // A card names its expert inside the query element; a plain question puts the expert's role
  // before it.
  const core = cardSource
    ? buildCardPrompt({ ...query, card: { source: cardSource, stage, expert } })
    : buildUserQueryPrompt(query, expert, isLocal)
  // Parts that are false or empty are filtered out before joining, so a cloud turn, which has no
  // guard, starts without blank lines.
  const parts = [
    isLocal && canvasTemplates().localTurnGuard,
    wrapContext(context),
    buildAttachmentUrlPrefix([...attached.uploaded, ...pictures.uploaded], mode),
    core,
  ]
  return {
    userInput: text,
    finalPrompt: parts.filter(Boolean).join('\n\n') + expertSuffix(expert, isLocal),
    expertName,
    images: [...pictures.bubbleImages, ...attached.bubbleImages],
    files: [...board.cards, ...attached.bubbleFiles],
    imageBlocks: [...attached.contentBlocks, ...pictures.contentBlocks],
    turnMeta: {
      ...face,
      cardSource,
      cardStage: cardSource && stage,
      sourceImages: sources.images,
      sourceImageNames: sources.names,
      canvasContext: context,
    },
  }
}

/** The same with addresses that still work: it may have waited for days. */
export async function composeMessage(
  state: CanvasChatState,
  message: CanvasMessage,
): Promise<ComposedMessage> {
  const board = message.board && (await withFreshAddresses(message.board))
  const renew = async ({ filePath = '', ...attachment }: SentAttachment) => ({
    ...attachment,
    filePath: await ensureSignedUrl(filePath),
  })
  // The order of attachments is kept, and one renewal that rejects makes the whole message reject.
  const attachments = await Promise.all(message.attachments.map(renew))
  return writeMessage(state, { ...message, attachments, board })
}
