/*
 * Puts questions to the user during a turn and hands the answers on as text. The tool numbers the
 * questions, then askUser shows a call in progress, waits for turn.ask and closes that same call
 * as completed or failed. What the conversation keeps and what the tool returns both come from
 * toLines, so the two read alike.
 */
import { randomUUID } from 'node:crypto'
import type { Question, QuestionAnswers, Turn } from '../types'
import { text } from './tool'
import type { Tool } from './tool'

/** Readers match each line to its question by the number; several choices come on lines of their own. */
const toLines = (questions: Question[], answers: Record<string, string>): string =>
  questions
    .flatMap(({ id }, index) =>
      (answers[id] ?? '').split('\n').map((answer) => `q-${index} → ${answer}`),
    )
    .join('\n')

/** Asks, and leaves question and answer in the conversation, where a replay finds them. */
export async function askUser(turn: Turn, questions: Question[]): Promise<QuestionAnswers> {
  // The start, the wait for an answer and the closing update must share this id, or they would not
  // belong to one call.
  const toolCallId = randomUUID()
  const meta = { toolName: 'AskUserQuestion' }
  const call = { toolCallId, title: 'Ask User', kind: 'other', rawInput: { questions } }
  turn.emit({ sessionUpdate: 'tool_call', status: 'in_progress', ...call }, meta)
  const finish = (status: string, output?: string) =>
    turn.emit(
      {
        sessionUpdate: 'tool_call_update',
        toolCallId,
        status,
        ...(output !== undefined && { rawOutput: [{ type: 'text', text: output }] }),
      },
      meta,
    )
  try {
    const answers = await turn.ask(toolCallId, questions)
    if (answers) finish('completed', toLines(questions, answers))
    else finish('failed')
    return answers
  } catch (error) {
    // A call that is left in progress would look as if it still waited, so it is closed before the
    // error goes on to the caller.
    finish('failed')
    throw error
  }
}

export const askUserQuestionTool: Tool = {
  name: 'AskUserQuestion',
  kind: 'other',
  description: 'Ask the user when the task can be understood in different ways.',
  properties: {
    questions: {
      type: 'array',
      items: {
        type: 'object',
        properties: {
          question: text,
          header: { ...text, description: 'One or two words' },
          multiSelect: { type: 'boolean' },
          options: {
            type: 'array',
            description: 'Two to four short answers; the user may also write one',
            items: {
              type: 'object',
              properties: { label: text, description: text },
              required: ['label'],
            },
          },
        },
        required: ['question'],
      },
    },
  },
  required: ['questions'],
  showsItself: true,
  async run({ args, turn }) {
    if (args.questions.length === 0) throw new Error('There is no question in "questions".')
    // The id comes after the spread, so it replaces one that came with the arguments. It agrees
    // with the number in toLines: { 'q-0': 'a\nb' } becomes "q-0 → a" and "q-0 → b", and a
    // question without an answer keeps its line with nothing after the arrow.
    const questions = (args.questions as Question[]).map((question, index) => ({
      ...question,
      id: `q-${index}`,
    }))
    const answers = await askUser(turn, questions)
    return answers ? toLines(questions, answers) : 'The user did not answer.'
  },
}
