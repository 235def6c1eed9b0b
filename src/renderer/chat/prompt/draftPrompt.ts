/*
 * Turns a home page draft into two texts: the one sent to the agent, with the instruction of the
 * chosen mode, and the one shown as its title, without it. Both get the scene around them when
 * there is one.
 */
import type { HomeDraft } from '../../handOver/handOver'
import { render } from '../../conversation/prompts/render'
import { getPromptTemplates } from '../../conversation/prompts/templates'
import { i18n } from '../../i18n'

/** What the first message of a new task asks, and how the task is called; undefined when it asks nothing. */
export function buildPromptFromDraft(
  draft: Pick<HomeDraft, 'prompt' | 'mode' | 'scene' | 'expert' | 'attachments' | 'inspirations'>,
): { apiPrompt: string; displayPrompt: string } | undefined {
  const templates = getPromptTemplates(i18n.global.locale.value).scene
  const { mode, expert, attachments, inspirations } = draft
  const scene = draft.scene.trim()
  const advice = expert ? render(templates.expertLearningAdvice, { name: expert.name }) : ''
  const prompt = draft.prompt.trim() || advice
  // Attachments or inspirations alone are enough for a message, so the prompt may be empty from
  // here on.
  if (!prompt && attachments.length === 0 && inspirations.length === 0) return undefined

  const instructions = { Craft: '{{prompt}}', Plan: templates.planPrefix, Ask: templates.askPrefix }
  // The scene wraps the finished instruction, so in Plan mode the scene stands first, then the
  // plan request, then the user's words.
  const inScene = (body: string) => (scene ? render(templates.withScene, { scene, body }) : body)
  return {
    apiPrompt: inScene(render(instructions[mode], { prompt })),
    displayPrompt: inScene(prompt),
  }
}
