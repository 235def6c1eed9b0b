import type { Turn } from '../types'
import type { Listener, ModelReply } from './answer/reply'
import { ModelFailure } from './failure/failure'
import { createPatience } from './failure/patience'
import { streamAnswer } from './service/streamAnswer'
import type { ModelSettings } from './settings'
import type { Talk } from './talk/talk'

/** There a model may read for many minutes before it says a word, while no network can be gone. */
const ON_THIS_MACHINE = /^https?:\/\/(?:localhost|127\.|\[::1\])/i
const ALIVE_EVERY_MS = 60_000

/** Asks a model step by step; after failures that pass again, and what was shown stays and goes on. */
export function createPatientModel(
  turn: Turn,
  settings: ModelSettings,
  talk: Talk,
  onBroken: () => void,
) {
  let wasHeard = false

  async function ask(listener: Listener): Promise<ModelReply> {
    const wait = createPatience(turn)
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
        const reply = await streamAnswer(settings, await talk.next(), heard)
        talk.answered(reply.readTokens)
        return reply
      } catch (error) {
        turn.signal.throwIfAborted()
        if (!(error instanceof ModelFailure)) throw error
        onBroken()
        if (shown.trim()) talk.goOn(shown)
        if (!(await wait(error, wasHeard)) && !talk.mend(error.refusal)) throw error
      }
    }
  }

  return async (listener: Listener): Promise<ModelReply> => {
    const isNear = ON_THIS_MACHINE.test(settings.url)
    const beat = isNear ? setInterval(listener.alive, ALIVE_EVERY_MS) : undefined
    return ask(listener).finally(() => clearInterval(beat))
  }
}
