/*
 * Tells every listener about open requests and leads an answer back to the request it belongs to.
 * createOpenRequests keeps the requests, while the map here keeps the listeners under random
 * client ids. A listener learns its id from the ready item and must give it with each answer.
 */
import { randomUUID } from 'node:crypto'
import { createOpenRequests } from '../../agent'
import type { InteractionItem, InteractionOutcome } from '../../src/shared/localRuntime'
import { failure } from '../failure'

/** What an agent asks the user. */
export type Interaction = Omit<Extract<InteractionItem, { type: 'waterfall' }>, 'type' | 'eventId'>

/** Everything that the agents of all sessions ask, told to whoever listens. */
export function createInteractions() {
  const listeners = new Map<string, (item: InteractionItem) => void>()
  const tellAll = (item: InteractionItem) => listeners.forEach((tell) => tell(item))
  const requests = createOpenRequests<Interaction, InteractionOutcome>(
    ({ id, content }) => tellAll({ type: 'waterfall', eventId: id, ...content }),
    (id) => tellAll({ type: 'cancel', eventId: id }),
  )
  return {
    ask: requests.ask,

    /** A new listener hears what is still open. */
    listen(tell: (item: InteractionItem) => void): () => void {
      const clientId = randomUUID()
      // Sent before the listener is registered, so the client id is the first thing it hears.
      tell({ type: 'ready', clientId })
      listeners.set(clientId, tell)
      // tellAll reaches registered listeners alone, so this has to follow the set.
      requests.repeat()
      return () => listeners.delete(clientId)
    },

    answer(clientId: string, eventId: string, outcome: InteractionOutcome): void {
      // Once a listener is removed its id is void, and a late answer from it throws.
      if (!listeners.has(clientId)) throw failure('CLIENT_UNKNOWN', `no such client: ${clientId}`)
      requests.answer(eventId, outcome)
    },
  }
}

export type Interactions = ReturnType<typeof createInteractions>
