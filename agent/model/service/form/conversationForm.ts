import type { ModelMessage } from 'ai'
import type { Meaning } from '../../failure/meanings'
import type { Refusal } from '../../failure/readRefusal'
import { withAnswersToTools, withShortCallIds } from './calls'
import { joinUserMessages } from './joinUserMessages'
import { withoutPastThoughts, withSignatures, withThoughtDetails, withThoughts } from './thoughts'

type Form = (messages: ModelMessage[]) => ModelMessage[]

/** What services want of a conversation, by what they say where it has the usual form. */
const FORMS = new Map<Meaning, Form>([
  ['user after tool', withAnswersToTools],
  ['same role twice', withAnswersToTools],
  ['call id refused', withShortCallIds],
  ['signature missing', withSignatures],
  ['reasoning details missing', withThoughtDetails],
  ['thought missing', withThoughts],
])

/** They want all that was thought, as it came. */
const THOUGHTFUL: Meaning[] = ['thought missing', 'reasoning details missing']

export const shapesConversation = ({ meaning }: Refusal) => FORMS.has(meaning)

/** A conversation as it is told to a service that has refused all this. */
export function inForm(messages: ModelMessage[], refused: readonly Refusal[]): ModelMessage[] {
  const wanted = new Set(refused.map(({ meaning }) => meaning))
  const usual = joinUserMessages(messages)
  const told = THOUGHTFUL.some((one) => wanted.has(one)) ? usual : withoutPastThoughts(usual)
  return [...FORMS].reduce((form, [one, change]) => (wanted.has(one) ? change(form) : form), told)
}
