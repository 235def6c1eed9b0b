import type { AskedQuestion } from '../../../../shared/localRuntime'

/** The option that lets the agent go ahead. */
const approvingOption = ({ options = [] }: AskedQuestion) =>
  options.find(({ approve, intent }) => {
    const kind = typeof intent === 'object' ? intent?.kind : intent
    return approve === true || kind === 'approve'
  })?.label

/** Answers the plan and the answer that approves it when the questions are a plan to be reviewed. */
export function readPlanReview(questions: AskedQuestion[]) {
  const [question] = questions
  const count = question?.options?.length ?? 0
  const plan = question?.detail?.trim()
  if (!question || questions.length > 1 || question.multiSelect || !plan || count > 2)
    return undefined
  const approval = approvingOption(question)
  return approval === undefined ? undefined : { plan, approval }
}
