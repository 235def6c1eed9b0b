import type { ChatTurn, ToolCallBlockRecord } from '../chatTurn'

const EXECUTION_TITLE_RE = /execute|bash|shell|terminal|\brm\b/i
const DELEGATION_TITLE_RE = /^(?:task|agent)\b/i

export const isExecution = ({ kind, title }: ToolCallBlockRecord): boolean =>
  kind === 'execute' || kind === 'terminal' || EXECUTION_TITLE_RE.test(title)

/** Commands and other agents write files without a word, also those that failed in the end. */
export function hasSilentWork({ blocks }: ChatTurn): boolean {
  const refused = new Set(
    blocks.flatMap((block) =>
      block.type === 'approval' && block.status === 'rejected' ? block.toolCallId : [],
    ),
  )
  return blocks.some(
    (block) =>
      block.type === 'tool_call' &&
      (isExecution(block) || DELEGATION_TITLE_RE.test(block.title)) &&
      !refused.has(block.toolCallId),
  )
}
