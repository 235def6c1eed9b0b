import type { AskUserQuestion, ChatTurn } from '../../chatTurn'
import { findBlock } from '../blocks'

/** An identifier, an arrow and the answer, perhaps as an item of a list. */
const ANSWER_LINE = /^[\s·•*-]*([\w-]+)\s*[→=>]+\s*(.*\S)/

/** Reads the agent's own report of the answers: a line for each, named by question or position. */
export function parseAskAnswers(
  answerText: string,
  questions: AskUserQuestion[] = [],
): Record<string, string> {
  const lines = answerText.split('\n').flatMap((line) => {
    const [, name, answer] = ANSWER_LINE.exec(line) ?? []
    return name && answer ? [{ name, answer }] : []
  })
  const answers = new Map<string, string[]>()
  const add = (id: string, answer: string) => answers.set(id, [...(answers.get(id) ?? []), answer])
  if (questions.length === 0) lines.forEach(({ name, answer }) => add(name, answer))
  const unplaced: string[] = []
  for (const { name, answer } of questions.length ? lines : []) {
    const position = /\d+$/.exec(name)?.[0]
    const question =
      questions.find(({ id }) => id === name) ?? (position && questions[Number(position)])
    if (question) add(question.id, answer)
    else unplaced.push(answer)
  }
  for (const { id } of questions)
    if (!answers.has(id) && unplaced.length) add(id, unplaced.shift()!)
  return Object.fromEntries([...answers].map(([id, given]) => [id, given.join('\n')]))
}

/** Takes a message of the user as the answer to what the turn waits for, if it waits. */
export function answerWithMessage(turn: ChatTurn, text: string): boolean {
  const block = findBlock(turn, 'ask_user', ({ status }) => status === 'waiting')
  if (!block || turn.status !== 'waiting_user') return false
  turn.status = 'streaming'
  block.status = 'answered'
  if (text) block.answer = text
  const parts = text
    .split(/[；;\n]+/)
    .map((part) => part.trim())
    .filter(Boolean)
  const questions = block.schema?.questions.slice(0, parts.length) ?? []
  if (questions.length)
    block.answers = Object.fromEntries(questions.map(({ id }, place) => [id, parts[place]!]))
  return true
}
