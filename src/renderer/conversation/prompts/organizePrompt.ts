import { i18n } from '../../i18n'
import type { ChatTurn } from '../chatTurn'
import { render } from './render'
import { getPromptTemplates } from './templates'

const SKILL_MENTION = '@crv-research-canvas'
/** Of earlier versions: stored conversations hold it, whatever the templates say. */
const ORGANIZE_BUBBLE_TEXT = '请把本次对话整理成一张画布'

const templates = () => getPromptTemplates(i18n.global.locale.value).organize

export const organizeBubbleText = (): string => templates().bubbleText

const allOrganizeBubbleTexts = (): string[] => [
  ORGANIZE_BUBBLE_TEXT,
  ...['zh-CN', 'en-US'].map((locale) => getPromptTemplates(locale).organize.bubbleText),
]

export const isOrganizeTurn = ({ userMessage }: Pick<ChatTurn, 'userMessage'>): boolean =>
  allOrganizeBubbleTexts().some((text) => userMessage.content.startsWith(text))

/** Where the card that leads to the canvas stands, as far as the conversation was organised. */
export const findLastOrganizedTurnId = (
  turns: readonly ChatTurn[],
  cursor: number,
): string | null => turns.slice(0, Math.max(0, cursor)).findLast(isOrganizeTurn)?.id ?? null

function newPlanPath(taskType?: string): string {
  const time = new Date().toISOString().replace(/\D/g, '').slice(0, 14)
  const random = Math.random().toString(36).slice(2, 6).padEnd(4, '0')
  const folder = taskType === 'local' ? 'artifacts' : '/workspace/artifacts'
  return `${folder}/canvas-plan-${time}-${random}.json`
}

interface OrganizeRequest {
  taskType?: string
  outputPath?: string
  /** The conversation has a canvas, which is to grow. */
  incremental?: boolean
  /** The plan that the canvas got last, when later runs have failed. */
  lastPlan?: string
}

/** Asks an agent to write the plan of a canvas to a file; the user sees only the first line. */
export function buildOrganizePrompt({
  taskType,
  outputPath = newPlanPath(taskType),
  incremental = false,
  lastPlan,
}: OrganizeRequest = {}): { text: string; outputPath: string } {
  const { bubbleText, systemInstruction, fallbackContract, ...texts } = templates()
  const lastRun = lastPlan ? render(texts.lastRun, { lastPlan }) : ''
  const instruction = render(systemInstruction, {
    marker: texts.systemMarker,
    skill: SKILL_MENTION,
    scopeHint: incremental ? texts.scopeIncremental + lastRun : texts.scopeAll,
    outputPath,
    noContentStep: incremental ? texts.noNewContentStep : texts.noContentStep,
    incrementalRule: incremental ? `\n${texts.incrementalConstraints}` : '',
    fallbackContract,
  })
  return { text: `${bubbleText}\n\n\n${instruction}`, outputPath }
}
