/*
 * Turns what an agent asks into the questions that a panel pages through. Questions of a schema
 * come first; without them the commands become the options of one question, and without either the
 * list is empty. Texts go through `showHidden`, while ids and option values stay as they came,
 * since answers are collected by them.
 */
import { showHidden } from '../../../shared/hiddenCharacters'
import type { AskUserBlockRecord } from '../../conversation/chatTurn'

/** A question as the panel shows it. */
export interface PanelQuestion {
  id: string
  text: string
  isMultiSelect: boolean
  options: { value: string; text: string; description?: string }[]
}

type Asked = Pick<AskUserBlockRecord, 'schema' | 'commands' | 'question'>

/** The agent's questions; a request that only lists commands asks for one of them. */
export function panelQuestions(
  { schema, commands = [], question }: Asked,
  defaultText: string,
): PanelQuestion[] {
  // An empty list of questions counts as none, so the commands get their turn.
  if (schema?.questions.length)
    return schema.questions.map((one) => ({
      id: one.id,
      text: showHidden(one.question || one.header || defaultText),
      isMultiSelect: Boolean(one.multiSelect),
      options: (one.options ?? []).map(({ label, description }) => ({
        value: label,
        text: showHidden(label),
        description: description && showHidden(description),
      })),
    }))
  if (commands.length === 0) return []
  const options = commands.map(({ name, description }) => ({
    value: name,
    text: showHidden(description || name),
  }))
  // There is only ever one such question, so a fixed id is enough.
  return [{ id: 'q-0', text: showHidden(question || defaultText), isMultiSelect: false, options }]
}
