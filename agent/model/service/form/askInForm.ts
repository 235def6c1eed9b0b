import type { ModelMessage } from 'ai'
import { toFailure } from '../../failure/failure'
import type { Meaning } from '../../failure/meanings'
import type { ModelSettings } from '../../settings'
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

/** What was learnt of each model, by its service's address and its name: what one wants another refuses. */
const learnt = new Map<string, ReadonlySet<Meaning>>()

function formed(messages: ModelMessage[], wanted: ReadonlySet<Meaning>): ModelMessage[] {
  const usual = joinUserMessages(messages)
  const told = THOUGHTFUL.some((one) => wanted.has(one)) ? usual : withoutPastThoughts(usual)
  return [...FORMS].reduce((form, [one, change]) => (wanted.has(one) ? change(form) : form), told)
}

/** Has a model answer a conversation, in the form that its service takes. */
export async function askInForm<Answer>(
  { url, model }: ModelSettings,
  messages: ModelMessage[],
  ask: (messages: ModelMessage[]) => Promise<Answer>,
): Promise<Answer> {
  const name = `${url} ${model}`
  let wanted = learnt.get(name) ?? new Set()
  for (;;) {
    try {
      const answer = await ask(formed(messages, wanted))
      learnt.set(name, wanted)
      return answer
    } catch (error) {
      const { meaning } = toFailure(error).refusal
      if (!FORMS.has(meaning) || wanted.has(meaning)) throw error
      wanted = new Set([...wanted, meaning])
    }
  }
}
