/*
 * Lets the agent publish its list of steps as a plan update, in place of the usual display of a
 * tool call.
 */
import { showPlan } from '../updates'
import type { PlanEntry } from '../updates'
import { text } from './tool'
import type { Tool } from './tool'

export const updatePlanTool: Tool = {
  name: 'update_plan',
  kind: 'other',
  description: 'Show the user the steps of the task and how far each of them is.',
  properties: {
    entries: {
      type: 'array',
      items: {
        type: 'object',
        properties: {
          content: text,
          status: { type: 'string', enum: ['pending', 'in_progress', 'completed'] },
        },
        required: ['content', 'status'],
      },
    },
  },
  required: ['entries'],
  showsItself: true,
  async run({ args: { entries }, turn }) {
    // Fields outside the schema were dropped by useTool, so a priority from the model never
    // arrives and showPlan sets medium.
    showPlan(turn, entries as PlanEntry[])
    return 'Shown'
  },
}
