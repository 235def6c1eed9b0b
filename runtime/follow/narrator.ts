/*
 * Turns a session's records into what followers hear, and keeps the turn, step and open attempt
 * between calls. Pieces of text and reasoning become stream frames and are gathered in an attempt.
 * The next record of another kind closes the attempt as one lasting message, before that record is
 * told itself. Records must come in order and once each, since the numbers and ids are counted
 * from them.
 */
import { isUpdate } from '../../agent'
import type { SessionRecord, Sign, UpdateRecord } from '../../agent'
import type { ModelTrouble } from '../../src/shared/errors/modelTrouble'
import type { AssistantFrame, SessionEvent } from '../../src/shared/localRuntime'
import { toolCall, toolResult, userMessage } from './eventData'

/** What a follower hears of one record. */
export type Told =
  | { type: 'event'; event: SessionEvent }
  | { type: 'assistant-stream'; frame: Omit<AssistantFrame, 'revision'> }

/**
 * One unbroken stretch of writing by the agent, from its first piece to the next record of another
 * kind.
 */
interface Attempt {
  id: string
  step: number
  blocks: Array<{ type: 'text' | 'reasoning'; text: string }>
  /** Of its last piece. */
  seq: number
  time: number
}

/**
 * Kinds that are missing here aren't pieces of writing, and so they end an open attempt.
 */
const BLOCK_TYPES: Record<string, 'text' | 'reasoning' | undefined> = {
  agent_message_chunk: 'text',
  agent_thought_chunk: 'reasoning',
}

const deltaOf = (type: 'text' | 'reasoning') =>
  type === 'text' ? ('text-delta' as const) : ('reasoning-delta' as const)

/** Tells a session's records in order: what the agent writes in pieces, and all else as lasting events. */
export function createNarrator(sessionId: string) {
  // The first user message raises it to 0.
  let turn = -1
  // The number of the next attempt within the turn, back at 0 with each user message.
  let step = 0
  let attempt: Attempt | undefined
  // Kept from the error's record until the turn ends, because the end's own record carries only a
  // reason to stop.
  let failure: { message: string; trouble?: ModelTrouble } | undefined

  // The place of the latest event, lent to signs, which have none of their own.
  let lastSeq = -1

  function event(value: SessionEvent): Told {
    lastSeq = value.seq
    return { type: 'event', event: value }
  }
  const frame = (value: Omit<AssistantFrame, 'revision'>): Told => ({
    type: 'assistant-stream',
    frame: value,
  })

  function write(type: 'text' | 'reasoning', record: UpdateRecord): Told[] {
    const { text = '' } = record.update.content as { text?: string }
    const told: Told[] = []
    if (!attempt) {
      // In session "s" the first writing of turn 0 is "s:0:0"; after a tool call the next is
      // "s:0:1". Counting again from the same records gives the same ids, so a snapshot and the
      // running stream agree.
      attempt = { id: `${sessionId}:${turn}:${step}`, step, blocks: [], seq: 0, time: 0 }
      step++
      told.push(frame({ type: 'start', attemptId: attempt.id }))
    }
    // The finished message takes the place of its last piece and so stands before the record that
    // ended it.
    attempt.seq = record.offset
    attempt.time = record.time
    const last = attempt.blocks.at(-1)
    // Pieces of one kind grow together: text "a", text "b" and reasoning "c" leave two blocks,
    // "ab" and "c".
    if (last?.type === type) last.text += text
    else attempt.blocks.push({ type, text })
    const chunk = { type: deltaOf(type), text }
    return [...told, frame({ type: 'chunk', attemptId: attempt.id, chunk })]
  }

  // The end frame closes the stream and the event brings the same content as a whole. Without an
  // open attempt there is nothing to tell.
  function endAttempt(): Told[] {
    if (!attempt) return []
    const { id: attemptId, step: own, blocks: content, seq, time } = attempt
    attempt = undefined
    const data = { turn, step: own, attemptId, message: { content } }
    return [
      frame({ type: 'end', attemptId, outcome: { kind: 'committed' } }),
      event({ type: 'assistant/message', seq, time, data }),
    ]
  }

  function happening(record: SessionRecord): Told[] {
    const place = { seq: record.offset, time: record.time }
    if (!isUpdate(record)) {
      const reason = { kind: record.stopReason, ...(failure && { failure }) }
      // Cleared here, or the next turn would end with the failure of this one.
      failure = undefined
      return [event({ type: 'turn/end', ...place, data: { turn, reason } })]
    }
    const { update } = record
    switch (update.sessionUpdate) {
      case 'user_message_chunk':
        turn++
        step = 0
        return [event({ type: 'user/message', ...place, data: userMessage(turn, update) })]
      case 'tool_call':
        return [event({ type: 'tool/call', ...place, data: toolCall(turn, record) })]
      case 'tool_call_update':
        return [event({ type: 'tool/result', ...place, data: toolResult(turn, update) })]
      case 'session_info_update':
        // An error alone gives no event and shows up with the turn's end; a notice in the same
        // record is still told at once.
        if (update.status === 'error')
          failure = { message: String(update.message), trouble: update.trouble }
        if (update.notice)
          return [event({ type: 'llm/notice', ...place, data: { turn, notice: update.notice } })]
    }
    // Other updates, such as usage, have no event here.
    return []
  }

  return {
    tell(record: SessionRecord): Told[] {
      const type = isUpdate(record) ? BLOCK_TYPES[record.update.sessionUpdate] : undefined
      // The order matters: the attempt's message has to come before the event that interrupted it.
      return type ? write(type, record as UpdateRecord) : [...endAttempt(), ...happening(record)]
    },

    /** What no past tells; it takes no place of its own in the session. */
    sign(sign: Sign): Told {
      // Any sign but a retry becomes a chunk without content, under an id that belongs to no
      // attempt.
      if (sign.type !== 'retry') return frame({ type: 'chunk', attemptId: `${sessionId}:alive` })
      const { reason: message, delayMs } = sign
      const data = { turn, message, delayMs }
      return event({ type: 'llm/retry', seq: lastSeq, time: Date.now(), data })
    },

    /** What is being written, as far as it has come. */
    unfinished(): SessionEvent[] {
      // Changes nothing, unlike endAttempt, so the attempt can go on growing afterwards.
      if (!attempt) return []
      const { id: attemptId, step: own, blocks, seq, time } = attempt
      const stream = blocks.map(({ type, text }) => ({ chunk: { type: deltaOf(type), text } }))
      return [
        { type: 'assistant/attempt', seq, time, data: { turn, step: own, attemptId, stream } },
      ]
    },
  }
}
