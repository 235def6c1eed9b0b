import { randomUUID } from 'node:crypto'
import type { Agent, StopReason, Turn } from '../types'
import { say, think } from '../updates'
import { keepPictures } from './answer/pictures/keepPictures'
import type { ModelReply } from './answer/reply'
import { createCallAnswers } from './answerCalls'
import { createBegunCalls } from './begunCalls'
import { createPatientModel } from './patientModel'
import type { ModelSettings } from './settings'
import { assistantMessage } from './talk/messages'
import { openTalk } from './talk/talk'

const MAX_ROUNDS = 300
const ALIVE_EVERY_MS = 20_000

const STOP_REASONS: Record<string, StopReason> = {
  length: 'max_tokens',
  'content-filter': 'refusal',
}

/** Answers are often silent to the user for minutes, though something comes of them. */
function signsOfLife({ sign }: Turn) {
  let lastAt = Date.now()
  return () => {
    if (Date.now() - lastAt < ALIVE_EVERY_MS) return
    lastAt = Date.now()
    sign({ type: 'alive' })
  }
}

/** A turn loop: the model answers or asks for tools, until it has no more to ask for. */
export function createModelAgent(settings: ModelSettings): Agent {
  const { model, seesPictures = true } = settings

  async function run(turn: Turn): Promise<StopReason> {
    const alive = signsOfLife(turn)
    const talk = await openTalk(turn, settings, alive)
    const begun = createBegunCalls(turn)
    const ask = createPatientModel(turn, settings, talk, begun.release)
    const answerCalls = createCallAnswers(turn, talk, begun)

    function tellUsage(used: number): void {
      const size = talk.window()
      if (used && Number.isFinite(size)) turn.emit({ sessionUpdate: 'usage_update', used, size })
    }

    /** After its tools a model may have nothing to add; a turn without anything looks like one that was stopped. */
    function finish(reply: ModelReply, hasWorked: boolean): StopReason {
      const { text, finishReason } = reply
      begun.end()
      const reason = STOP_REASONS[finishReason]
      if (!reason && !hasWorked && !text.trim()) throw new Error('模型没有给出回答')
      if (text.trim()) talk.add(assistantMessage(reply))
      talk.remember()
      return reason ?? 'end_turn'
    }

    let hasWorked = false
    let hasSpoken = false
    let wasSilent = false
    for (let round = 0; round < MAX_ROUNDS; round++) {
      const messageId = randomUUID()
      const reply = await ask({
        text: (piece) => say(turn, piece, messageId),
        thought: (piece) => think(turn, piece),
        call: begun.begin,
        alive,
      })
      const pictures = await keepPictures(turn, reply.pictures)
      if (pictures) say(turn, pictures, messageId)
      reply.text += pictures
      tellUsage(reply.usedTokens)
      hasSpoken ||= Boolean(reply.text.trim())
      if (reply.toolCalls.length === 0) {
        // Now and then a model says nothing at all, and speaks when it is asked again.
        if (hasSpoken || wasSilent || STOP_REASONS[reply.finishReason])
          return finish(reply, hasWorked)
        wasSilent = true
        continue
      }
      talk.add(assistantMessage(reply))
      const isGoingOn = await answerCalls(reply)
      hasWorked = true
      talk.remember()
      if (!isGoingOn) break
    }
    return 'max_turn_requests'
  }

  return { models: [{ id: model, name: model, supportsImages: seesPictures }], run }
}
