import { randomUUID } from 'node:crypto'
import type { Output } from '../tools/tool'
import { useTool } from '../tools/useTool'
import type { Agent, StopReason, ToolRequest, Turn } from '../types'
import { say, think } from '../updates'
import { keepPictures } from './answer/pictures/keepPictures'
import type { ModelReply } from './answer/reply'
import { createBegunCalls } from './begunCalls'
import { createPatientModel } from './patientModel'
import type { ModelSettings } from './settings'
import { assistantMessage, picturesMessage, toolMessage } from './talk/messages'
import { BLIND, withoutPictures } from './talk/recall'
import { openTalk } from './talk/talk'

const MAX_ROUNDS = 300
const ALIVE_EVERY_MS = 20_000

/** Told with what came of its calls, the last of which ends in its middle. */
const CUT_OFF = '\n(Your answer was cut off: it was too long. Write long files in parts.)'

const STOP_REASONS: Record<string, StopReason> = {
  length: 'max_tokens',
  'content-filter': 'refusal',
}

/** What went wrong is told to the model, which may find another way. */
async function runTool(
  turn: Turn,
  { name, arguments: args }: ToolRequest,
  shownAs: () => string | undefined,
): Promise<Output> {
  turn.signal.throwIfAborted()
  try {
    return await useTool(turn, name, JSON.parse(args || '{}') ?? {}, shownAs)
  } catch (error) {
    turn.signal.throwIfAborted()
    return { text: `Failed: ${(error as Error).message}` }
  }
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
    const ask = createPatientModel(turn, settings, talk)
    const begun = createBegunCalls(turn)

    function tellUsage(used: number): void {
      const size = talk.window()
      if (used && Number.isFinite(size)) turn.emit({ sessionUpdate: 'usage_update', used, size })
    }

    async function answerCalls({ toolCalls, finishReason }: ModelReply): Promise<void> {
      const hint = finishReason === 'length' ? CUT_OFF : ''
      const pictures: NonNullable<Output['pictures']> = []
      for (const call of toolCalls) {
        const output = await runTool(turn, call, () => begun.take(call.id))
        talk.add(toolMessage(call.id, call.name, output.text + hint))
        pictures.push(...(output.pictures ?? []))
      }
      begun.release()
      if (pictures.length === 0) return
      // In the form of some services the answer of a tool can only be text.
      const shown = picturesMessage(pictures)
      talk.add(seesPictures ? shown : withoutPictures(shown, BLIND))
    }

    /** After its tools a model may have nothing to add; a turn without anything looks like one that was stopped. */
    function finish({ text, finishReason }: ModelReply, hasWorked: boolean): StopReason {
      const reason = STOP_REASONS[finishReason]
      if (!reason && !hasWorked && !text.trim()) throw new Error('模型没有给出回答')
      if (text.trim()) talk.add(assistantMessage(text, [], []))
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
      talk.add(assistantMessage(reply.text, reply.toolCalls, reply.thoughts))
      await answerCalls(reply)
      hasWorked = true
      talk.remember()
    }
    return 'max_turn_requests'
  }

  return { models: [{ id: model, name: model, supportsImages: seesPictures }], run }
}
