import type { TaskType } from '../../../../shared/taskType'
import type { ChatTurn } from '../../../conversation/chatTurn'
import { buildOrganizePrompt, isOrganizeTurn } from '../../../conversation/prompts/organizePrompt'
import { getMappedCanvasId, getOrganizeCursor, lastLaidOut } from '../canvasMapping'
import type { OrganizeRun } from '../openRuns'

const saysSomething = ({ userMessage, blocks }: ChatTurn) =>
  Boolean(userMessage.content.trim()) ||
  blocks.some((block) => block.type === 'text' && block.content.trim())

/** What to ask of the agent; undefined when nothing was said since the conversation was last organised. */
export function prepareOrganize(
  taskId: string,
  turns: readonly ChatTurn[],
  taskType: TaskType,
): (OrganizeRun & { prompt: string }) | undefined {
  const fromIndex = getOrganizeCursor(taskId)
  const added = turns.slice(fromIndex)
  if (!added.some(saysSomething)) return undefined
  const incremental = getMappedCanvasId(taskId) !== null
  // To the agent a run that has failed is the last one all the same.
  const lastPlan = added.some(isOrganizeTurn) ? lastLaidOut(taskId) : undefined
  const { text: prompt, outputPath } = buildOrganizePrompt({ taskType, incremental, lastPlan })
  return { prompt, outputPath, incremental, fromIndex }
}
