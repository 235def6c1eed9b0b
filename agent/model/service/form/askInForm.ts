import { toFailure } from '../../failure/failure'
import type { Refusal } from '../../failure/readRefusal'
import { nameOf } from '../../settings'
import type { ModelSettings } from '../../settings'
import { shapesConversation } from './conversationForm'
import { shapesRequest } from './requestForm'

/** What was learnt of each model, by its service's address and its name: what one wants another refuses. */
const learnt = new Map<string, readonly Refusal[]>()

/** What the service has refused in the usual form of requests, and gets in another one since. */
export const refusedBy = (settings: ModelSettings) => learnt.get(nameOf(settings)) ?? []

/** It would be granted in another form. */
export const isForForm = (refusal: Refusal) => shapesConversation(refusal) || shapesRequest(refusal)

/** Asks again in another form as long as the service refuses the request for that alone. */
export async function askInForm<Answer>(
  settings: ModelSettings,
  ask: (refused: readonly Refusal[]) => Promise<Answer>,
): Promise<Answer> {
  let refused = refusedBy(settings)
  for (;;) {
    try {
      const answer = await ask(refused)
      learnt.set(nameOf(settings), refused)
      return answer
    } catch (error) {
      const { refusal } = toFailure(error)
      const { meaning, field } = refusal
      const isKnown = refused.some((one) => one.meaning === meaning && one.field === field)
      if (isKnown || !isForForm(refusal)) throw error
      refused = [...refused, refusal]
    }
  }
}
