import { randomUUID } from 'node:crypto'
import type { Question, Turn } from './types'

/** Asks, and leaves question and answer in the conversation, where a replay finds them. */
export async function askUser(
  turn: Turn,
  questions: Question[],
): Promise<Record<string, string> | undefined> {
  const toolCallId = randomUUID()
  const meta = { toolName: 'AskUserQuestion' }
  const call = { toolCallId, title: 'Ask User', kind: 'other', rawInput: { questions } }
  turn.emit({ sessionUpdate: 'tool_call', status: 'in_progress', ...call }, meta)
  const answers = await turn.ask(toolCallId, questions)
  // Readers match each line to its question by the number; several choices come on lines of their own.
  const lines = questions.flatMap(({ id }, index) =>
    (answers?.[id] ?? '').split('\n').map((answer) => `q-${index} → ${answer}`),
  )
  const outcome = answers
    ? { status: 'completed', rawOutput: [{ text: lines.join('\n') }] }
    : { status: 'failed' }
  turn.emit({ sessionUpdate: 'tool_call_update', toolCallId, ...outcome }, meta)
  return answers
}
