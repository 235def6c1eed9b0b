import { STAGE_KEYS } from '../../../shared/designStages'
import type { StageMeta } from '../../canvasData/chat/types'
import { getPromptTemplates } from '../../conversation/prompts/templates'
import { i18n, t } from '../../i18n'

const NOTHING: StageMeta = { label: '', tag: '', prompt: '' }

/** What a stage is called, and how it binds the agent; both in the language of the page. */
export function stageMetaOf(stageKey: string): StageMeta {
  const key = STAGE_KEYS.find((one) => one === stageKey)
  if (!key) return NOTHING
  const { tag, prompt } = getPromptTemplates(i18n.global.locale.value).canvas.stage[key]
  return { label: t(`canvas.stage.${key}`), tag, prompt }
}

/** Of a stage value, which names its scaffold as well, or of a key alone. */
export const stageKeyOf = (stage: string): string => stage.slice(stage.lastIndexOf(':') + 1)
