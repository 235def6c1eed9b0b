/*
 * Writes the text that describes the canvas to the agent: its title, the prompt of the stage and a
 * numbered list of the message's materials. The wording comes from templates in the user's
 * language, and parts that are empty are left out. Pictures that travel with the message get a
 * note in place of their address.
 */
import type { CanvasMaterial } from '../../canvasData/chat/types'
import { render } from '../../conversation/prompts/render'
import { getPromptTemplates } from '../../conversation/prompts/templates'
import type { CanvasContextTemplates } from '../../conversation/prompts/templates/canvasTemplates'
import { i18n } from '../../i18n'
import { materialsOfMessage } from '../materials/materialsOfMessage'
import type { CanvasChatState } from '../workspace/types'

/**
 * The locale is read at each call, so a switch of language applies from the next message on.
 */
export const canvasTemplates = () => getPromptTemplates(i18n.global.locale.value).canvas

function resolveMaterialTypeLabel(
  texts: CanvasContextTemplates,
  { type, cardSource }: CanvasMaterial,
): string {
  if (type === 'note') return texts.typeNote
  if (type !== 'ai_card') return texts.typeImage
  // A card without a source is labelled as a critique, since only 'question' is told apart.
  return cardSource === 'question' ? texts.typeQuestionCard : texts.typeCritiqueCard
}

function describeMaterial(
  texts: CanvasContextTemplates,
  material: CanvasMaterial,
  index: number,
  inlined: Set<string>,
): string {
  const { type, title, content, imageUrl } = material
  // The text of other types is left out even if they have some.
  const hasText = (type === 'note' || type === 'ai_card') && content
  const urlText = inlined.has(imageUrl)
    ? texts.inlinedImageNote
    : render(texts.imageUrlLine, { url: imageUrl })
  // The list counts from 1 for its reader: the material at index 0 is number 1.
  return render(texts.materialLine, {
    index: index + 1,
    type: resolveMaterialTypeLabel(texts, material),
    title,
    body: hasText ? render(texts.contentLine, { content }) : '',
    url: imageUrl ? urlText : '',
  })
}

/** What the agent is told of the board. `inlined` are pictures that the message itself carries. */
export function buildCanvasContext(state: CanvasChatState, inlined: Set<string>): string {
  const { context: texts } = canvasTemplates()
  const title = state.canvasTitle()
  const stagePrompt = state.stageMeta.value?.prompt
  const materials = materialsOfMessage(state)
  const lines = materials
    .map((material, index) => describeMaterial(texts, material, index, inlined))
    .join('\n')
  // One picture that is given by address is enough: with two pictures, one of them inlined, the
  // instruction is still added; with both inlined it is not.
  const isLinked = materials.some(({ imageUrl }) => imageUrl && !inlined.has(imageUrl))
  return [
    title && render(texts.canvasTitle, { title }),
    stagePrompt && render(texts.stageHeader, { stagePrompt }),
    lines && render(texts.materialHeader, { n: materials.length, lines }),
    isLinked && texts.imageInstruction,
  ]
    .filter(Boolean)
    .join('\n\n')
}

/**
 * An empty context stays empty, so no pair of bare tags gets into the prompt.
 */
export const wrapContext = (context: string) =>
  context && `<current_lesson_state>\n${context}\n</current_lesson_state>`
