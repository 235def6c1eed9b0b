import { isUpdate } from '../session/records'
import type { SessionRecord } from '../session/records'
import { text } from './tool'
import type { Call, Tool } from './tool'

const ENTER = 'enter_plan_mode'
const EXIT = 'exit_plan_mode'

/** Shows the user a plan; answers whether it may be carried out. */
export type ReviewPlan = (plan: string, call: Call) => Promise<boolean>

/** Whether a session was planning when it was left. */
export function wasPlanning(records: readonly SessionRecord[]): boolean {
  const last = records.findLast(
    (record) =>
      isUpdate(record) &&
      record.update.status === 'completed' &&
      [ENTER, EXIT].includes(record.meta?.toolName ?? ''),
  )
  return last !== undefined && isUpdate(last) && last.meta?.toolName === ENTER
}

/** The given tools and a plan mode, in which they only look until the user has approved the plan. */
export function withPlanMode(tools: Tool[], isStart: boolean, review: ReviewPlan): Tool[] {
  let isPlanning = isStart
  const guarded = tools.map((tool): Tool => {
    if (!tool.changes) return tool
    return {
      ...tool,
      async run(call) {
        if (isPlanning) throw new Error(`Not before the plan is approved; present it with ${EXIT}.`)
        return tool.run(call)
      },
    }
  })
  return [
    ...guarded,
    {
      name: ENTER,
      kind: 'think',
      description:
        'Begin to plan a large or risky task. Until the user has approved the plan, you can only look.',
      // Some services refuse every request with a tool that takes nothing.
      properties: { reason: { ...text, description: 'Why the task needs a plan' } },
      required: ['reason'],
      async run() {
        isPlanning = true
        return `Look around, then present the plan with ${EXIT}.`
      },
    },
    {
      name: EXIT,
      kind: 'think',
      description: 'Present the plan to the user, who approves it or sends it back.',
      properties: { plan: { ...text, description: 'In Markdown' } },
      required: ['plan'],
      async run(call) {
        if (!(await review(call.args.plan, call)))
          throw new Error('The user wants another plan. Ask what should be different.')
        isPlanning = false
        return 'The user approved the plan. Carry it out.'
      },
    },
  ]
}
