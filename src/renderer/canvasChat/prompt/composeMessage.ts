import { ensureSignedUrl } from '../../canvasData/assets/signedUrls'
import { buildAttachmentUrlPrefix } from '../../composer/attachments/attachmentAddresses'
import {
  buildAttachmentSendPayload,
  buildContentBlocks,
} from '../../composer/attachments/sendPayload'
import { materialsOfCurrentStage } from '../materials/materialsOfStage'
import type { CardSource } from '../../canvasData/chat/types'
import type {
  CanvasChatState,
  CanvasExpert,
  CanvasMessage,
  LearningInputSendPayload,
} from '../workspace/types'
import { buildCanvasContext, canvasTemplates, wrapContext } from './canvasContext'
import { buildCardPrompt, buildUserQueryPrompt, expertSuffix } from './corePrompts'
import { materialPictures, readAttachments } from './messageAttachments'
import { buildSourceReferenceBundle } from './sourceReferences'
import { stageKeyOf } from './stageMeta'

export interface MessageRequest {
  payload: Pick<LearningInputSendPayload, 'message' | 'finalPrompt' | 'attachments'>
  expert?: CanvasExpert
  /** Asks for a card in place of a plain answer. */
  cardSource?: CardSource
  /** Of a turn that is repeated, in place of what lies on the board now. */
  canvasContext?: string
}

/** Pictures whose address has run out can't be seen by anybody. */
async function refreshMaterialImageUrls(state: CanvasChatState): Promise<void> {
  const lists = [state.materials.value, state.autoLoadedMaterials.value]
  await Promise.all(
    lists.flat().map(async (material) => {
      if (/^https?:/i.test(material.imageUrl))
        material.imageUrl = await ensureSignedUrl(material.imageUrl)
    }),
  )
}

export const messageOf = ({ message, finalPrompt }: MessageRequest['payload']) =>
  (message || finalPrompt || '').trim()

/** Puts around the user's words all that the agent has to know of canvas, materials and expert. */
export async function composeMessage(
  state: CanvasChatState,
  { payload, expert, cardSource, canvasContext: givenContext }: MessageRequest,
): Promise<{ message: CanvasMessage; failedAttachments: string[] }> {
  await refreshMaterialImageUrls(state)
  const { materials, session, sessionTaskType, activeStage } = state
  const mode = sessionTaskType.value
  const isLocal = mode === 'local'
  const text = messageOf(payload)

  const attached = readAttachments(payload.attachments, materials.value)
  const pictures = materialPictures(materials.value)
  const model = state.modelId()
  const uploaded = buildAttachmentSendPayload(attached.uploaded, '', {
    mode,
    sessionKey: session.getSessionKey(),
    model,
  })

  const sources = buildSourceReferenceBundle(materialsOfCurrentStage(state))
  const cardStage = stageKeyOf(activeStage.value)
  const query = { message: text, expertName: expert?.name, sources }
  const core = cardSource
    ? buildCardPrompt({ ...query, card: { source: cardSource, stage: cardStage, expert } })
    : buildUserQueryPrompt(query, expert, isLocal)

  const inlined = new Set(pictures.map(({ uri }) => uri))
  const canvasContext = givenContext ?? buildCanvasContext(state, inlined)
  const parts = [
    isLocal && canvasTemplates().localTurnGuard,
    wrapContext(canvasContext),
    buildAttachmentUrlPrefix([...attached.uploaded, ...pictures], mode),
    core,
  ]
  return {
    failedAttachments: attached.failed,
    message: {
      text,
      finalPrompt: parts.filter(Boolean).join('\n\n') + expertSuffix(expert, isLocal),
      expert,
      images: [...attached.bubbleImages, ...uploaded.bubbleImages],
      files: [...attached.bubbleFiles, ...uploaded.bubbleFiles],
      cardSource,
      cardStage: cardSource && cardStage,
      imageBlocks: [...uploaded.contentBlocks, ...buildContentBlocks('', pictures, model)],
      sourceImages: sources.images,
      canvasContext,
    },
  }
}
