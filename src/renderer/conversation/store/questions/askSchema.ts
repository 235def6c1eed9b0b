/*
 * Turns the loosely typed questions of a tool call into the three forms a question block needs: a
 * schema, a flat list of choices and a plain text. Missing fields are filled from related ones.
 */
import { t } from '../../../i18n'
import type { AskUserCommand, AskUserSchema } from '../../chatTurn'
import { listOf, textOf } from '../wire'
import type { Fields } from '../wire'

/**
 * Used when the agent gives no id. Building a schema again draws new ids, so answers stored under
 * the old ones would no longer fit.
 */
const randomId = () => `q-${Math.random().toString(36).slice(2, 6)}`

const labelOf = (option: Fields) => textOf(option.label, option.value) ?? ''

/** What the user is asked, out of the questions of a tool call. */
export const buildAskSchema = (questions: Fields[]): AskUserSchema => ({
  questions: questions.map(({ id, question, header, multiSelect, options }) => ({
    id: textOf(id) ?? randomId(),
    question: textOf(question, header) ?? t('chat.askUser.defaultOption'),
    ...(textOf(header) && { header: textOf(header) }),
    ...(typeof multiSelect === 'boolean' && { multiSelect }),
    options: listOf(options).map((option) => ({
      label: labelOf(option),
      description: textOf(option.description) ?? '',
    })),
  })),
})

/** Every option of every question, as a choice. */
export const buildAskCommands = (questions: Fields[]): AskUserCommand[] =>
  questions
    .flatMap(({ options }) => listOf(options))
    .map((option) => ({
      name: labelOf(option),
      description: textOf(option.description, option.label) ?? '',
      input: { format: 'text' },
    }))

/**
 * Questions without wording or header add no line; the result may be empty, and callers then fall
 * back to another text.
 */
export const questionText = (questions: Fields[]): string =>
  questions
    .map(({ question, header }) => textOf(question, header))
    .filter(Boolean)
    .join('\n')
