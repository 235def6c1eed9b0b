import { ModelFailure } from '../failure/failure'
import { isPassing } from '../failure/patience'
import type { Refusal } from '../failure/readRefusal'
import { streamAnswer } from '../service/streamAnswer'
import type { ModelRequest } from '../service/streamAnswer'
import type { ModelSettings } from '../settings'
import type { Capacity } from './capacity'

/** Has a model sum up its conversation. No turn fails when it can't, and it is seldom asked again then. */
export function createSumUp(
  settings: ModelSettings,
  capacity: Capacity,
  alive: () => void,
  /** So many messages the model has failed to sum up. */
  unsummed = 0,
) {
  const nobody = { text: () => {}, thought: () => {}, call: () => {}, alive }
  /** Waited for as with any request, but once. */
  let passing: Refusal | undefined

  return {
    unsummed: () => unsummed,
    hasFailedFor: (refusal: Refusal) => refusal === passing,

    /** Empty when the model can't; the length is that of the whole conversation, in messages. */
    async ask(request: ModelRequest, length: number): Promise<string> {
      if (length < 2 * unsummed) return ''
      try {
        const { text } = await streamAnswer(settings, request, nobody)
        unsummed = text.trim() ? 0 : length
        return text
      } catch (error) {
        request.signal.throwIfAborted()
        if (!(error instanceof ModelFailure)) throw error
        if (isPassing(error.refusal) && !passing) {
          passing = error.refusal
          throw error
        }
        if (error.refusal.meaning === 'too long') capacity.learnLimit(request, error.refusal)
        else unsummed = length
        return ''
      }
    },
  }
}
