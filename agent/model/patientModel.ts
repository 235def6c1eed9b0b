import type { Turn } from '../types'
import type { Listener, ModelReply } from './answer/reply'
import { ModelFailure } from './failure/failure'
import type { Meaning } from './failure/meanings'
import { createPatience } from './failure/patience'
import { streamAnswer } from './service/streamAnswer'
import type { ModelSettings } from './settings'
import { assistantMessage } from './talk/messages'
import type { Talk } from './talk/talk'

const GO_ON =
  '(The connection broke here. Go on exactly where you stopped, and repeat nothing. Calls that you had begun were not made.)'

/** Something in the request isn't taken. */
const REFUSED = new Set<Meaning>(['no pictures', 'content refused', 'unclear'])

/** Asks a model step by step; after failures that pass again, and what was shown stays and goes on. */
export function createPatientModel(
  turn: Turn,
  settings: ModelSettings,
  talk: Talk,
  onBroken: () => void,
) {
  let wasHeard = false

  return async (listener: Listener): Promise<ModelReply> => {
    const wait = createPatience(turn)
    let wasShortened = false
    for (;;) {
      let shown = ''
      const heard: Listener = {
        ...listener,
        text(piece) {
          shown += piece
          listener.text(piece)
        },
        alive() {
          wasHeard = true
          listener.alive()
        },
      }
      try {
        const contextWindow = talk.window()
        const reply = await streamAnswer({ ...settings, contextWindow }, await talk.next(), heard)
        talk.learn(reply.readTokens)
        return reply
      } catch (error) {
        turn.signal.throwIfAborted()
        if (!(error instanceof ModelFailure)) throw error
        onBroken()
        if (shown.trim())
          talk.add(assistantMessage({ text: shown }), { role: 'user', content: GO_ON })
        const { refusal } = error
        if (refusal.meaning === 'too large' && talk.showFewer(0.5)) continue
        if (REFUSED.has(refusal.meaning) && (talk.showFewer(0) || talk.forgetUnheard())) continue
        if (['too long', 'too large'].includes(refusal.meaning) && !wasShortened) {
          wasShortened = true
          talk.learnLimit(refusal)
        } else await wait(error, wasHeard)
      }
    }
  }
}
