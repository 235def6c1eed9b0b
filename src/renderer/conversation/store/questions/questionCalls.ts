/*
 * Keeps the question block of a turn in step with the agent's tool call. The call opens a block or
 * joins a waiting one, and updates then bring the questions, ready or as streamed text, and
 * finally the outcome. Block and turn change together: waiting goes with waiting_user, answered or
 * skipped with streaming.
 */
import type { AskUserBlockRecord, ChatTurn } from '../../chatTurn'
import { findBlock } from '../blocks'
import type { Frame } from '../frame'
import { genBlockId } from '../ids'
import { closeOpenTextInScope, closeOpenThinkingInScope } from '../prose/proseBlocks'
import { fieldsOf, listOf, textOf } from '../wire'
import type { Fields } from '../wire'
import { parseAskAnswers } from './askAnswers'
import { buildAskCommands, buildAskSchema, questionText } from './askSchema'
import { questionsIn } from './questionTool'

const hasSchema = ({ schema }: AskUserBlockRecord) => Boolean(schema?.questions.length)

function setQuestions(block: AskUserBlockRecord, questions: Fields[]): void {
  block.schema = buildAskSchema(questions)
  // Questions without any wording leave the earlier text, such as the title of the call, in place.
  block.question = questionText(questions) || block.question
  block.commands = buildAskCommands(questions)
  // Once the schema is there, the streamed text has served its purpose.
  delete block._rawInputBuffer
}

const textIn = (content: unknown) =>
  listOf(content)
    .map((item) => textOf(fieldsOf(item.content).text) ?? '')
    .join('')

/** Questions that stream as text may lack their beginning, which came as something else. */
const BEGINNINGS = ['', '{', '{"', '{"questions":']

function questionsInText(text: string): Fields[] {
  // Most pieces can't be the last one, and need no try.
  if (!/[\]}]\s*$/.test(text)) return []
  // The first beginning that gives questions wins. A text that starts with questions":[ fails as
  // it is and after '{', but parses after '{"'.
  for (const beginning of BEGINNINGS) {
    try {
      const value: unknown = JSON.parse(beginning + text)
      const questions = Array.isArray(value) ? listOf(value) : questionsIn(value)
      if (questions.length) return questions
    } catch {}
  }
  return []
}

/** The agent calls the question tool: the turn waits for the user. */
export function handleQuestionCall(turn: ChatTurn, { update, scope }: Frame): void {
  const toolCallId = textOf(update.toolCallId, update.id) ?? ''
  const questions = questionsIn(update.rawInput)
  // Any waiting question takes the call in, whatever its id, so a turn doesn't ask twice. Calls
  // without an id are stored with an empty one, which must not count as a match.
  const known = findBlock(
    turn,
    'ask_user',
    (block) => block.status === 'waiting' || (toolCallId !== '' && block.toolCallId === toolCallId),
  )
  if (known) {
    known.toolCallId ||= toolCallId
    // Questions are set once; a second schema could bring new random ids.
    if (questions.length && !hasSchema(known)) setQuestions(known, questions)
    return
  }
  closeOpenTextInScope(turn, scope)
  closeOpenThinkingInScope(turn, scope)
  // Text is kept only while no questions are known; later updates add to this buffer.
  const streamed = questions.length ? '' : textIn(update.content)
  turn.blocks.push({
    id: genBlockId(),
    type: 'ask_user',
    question: questionText(questions) || (textOf(update.title, update.name) ?? ''),
    status: 'waiting',
    commands: buildAskCommands(questions),
    toolCallId,
    ...(questions.length && { schema: buildAskSchema(questions) }),
    ...(streamed && { _rawInputBuffer: streamed }),
    createdAt: Date.now(),
  })
  turn.status = 'waiting_user'
}

/** Tells whether the update belonged to a question. */
export function handleQuestionUpdate(turn: ChatTurn, { update }: Frame): boolean {
  const toolCallId = textOf(update.toolCallId, update.id)
  const block = findBlock(turn, 'ask_user', (one) => one.toolCallId === toolCallId)
  // Without an id the search could hit a block that has none, such as one made from available
  // commands.
  if (!toolCallId || !block) return false
  const isWaiting = block.status === 'waiting'
  const questions = questionsIn(update.rawInput)
  if (isWaiting && update.status === 'completed') {
    const answer = listOf(update.rawOutput)
      .map(({ text }) => textOf(text) ?? '')
      .join('')
    // Blank output is no answer: the question goes on waiting, but the update is still used up.
    if (!answer.trim()) return true
    block.status = 'answered'
    block.answer = answer
    block.answers = parseAskAnswers(answer, block.schema?.questions)
    turn.status = 'streaming'
  } else if (isWaiting && update.status === 'failed') {
    block.status = 'skipped'
    turn.status = 'streaming'
  } else if (questions.length) {
    if (!hasSchema(block)) setQuestions(block, questions)
  } else if (!hasSchema(block)) {
    // A piece rarely parses alone, so the whole buffer is tried again with each one.
    block._rawInputBuffer = (block._rawInputBuffer ?? '') + textIn(update.content)
    const streamed = questionsInText(block._rawInputBuffer)
    if (streamed.length) setQuestions(block, streamed)
  }
  return true
}
