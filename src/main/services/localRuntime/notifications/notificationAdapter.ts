/*
 * Translates the items that the runtime sends for one session into session notifications. Live
 * events and stream pieces are translated one by one, while a snapshot is replayed through the
 * same `takeEvent` and marked as history. Both ways share the record of written text and of open
 * tool calls, so items must come in order, and what a replay leaves open serves the live events
 * after it. The end of a turn clears both records.
 */
import type { ContextPressure, FollowItem, SessionEvent } from '../../../../shared/localRuntime'
import type { SessionNotification } from '../../../../shared/session'
import { createToolNotifications } from './toolNotifications'
import { turnEndNotifications } from './turnEnd'
import { toContentBlock } from './userMessage'
import { createWrittenText } from './writtenText'
import type { WrittenBlock } from './writtenText'

/** How full the model's memory is; nothing when that isn't known. */
export function contextPressureUsage(pressure?: ContextPressure): SessionNotification[] {
  // The `NaN` defaults make a missing number fail the comparisons below. Zero tokens are a valid
  // answer, a window of zero isn't.
  const { projectedTokens, pressureTokens = NaN, contextWindow = NaN } = pressure ?? {}
  const tokens = projectedTokens ?? pressureTokens
  if (!(
    tokens >= 0 &&
    Number.isFinite(tokens) &&
    contextWindow > 0 &&
    Number.isFinite(contextWindow)
  ))
    return []
  const [used, size] = [Math.round(tokens), Math.round(contextWindow)]
  return [{ update: { sessionUpdate: 'usage_update', used, size } }]
}

const userMessage = ({ content, turn }: SessionEvent<'user/message'>['data']) => ({
  update: { sessionUpdate: 'user_message_chunk', content: content.map(toContentBlock) },
  // The same each time that the past is told.
  _meta: { 'spindrel-ext': { offset: `turn:${turn}` } },
})

/**
 * Turn 0, step 1 gives `0:1`; `takePast` matches attempts to finished messages by it.
 */
const stepOf = ({ turn, step }: { turn: number; step: number }) => `${turn}:${step}`

/**
 * Keeps the fields under `spindrel-ext`, such as a user message's offset, and adds the mode; other
 * keys of `_meta` are not carried over.
 */
const asHistory = (notification: SessionNotification): SessionNotification => ({
  ...notification,
  _meta: { 'spindrel-ext': { ...notification._meta?.['spindrel-ext'], mode: 'history' } },
})

const writtenSoFar = ({ stream }: SessionEvent<'assistant/attempt'>['data']): WrittenBlock[] =>
  stream.map(({ chunk }) => ({
    type: chunk.type === 'text-delta' ? 'text' : 'reasoning',
    text: chunk.text,
  }))

/** Turns what the runtime tells of one session into what pages know from every agent. */
export function createZuvNotificationAdapter() {
  const written = createWrittenText()
  const tools = createToolNotifications()

  function forget(): void {
    written.forget()
    tools.forget()
  }

  function takeEvent(event: SessionEvent, isPast = false): SessionNotification[] {
    switch (event.type) {
      case 'assistant/message': {
        // The content may stand inside `message` or directly in the data; with neither, an empty
        // list is passed on.
        const { attemptId, message, content = [] } = event.data
        return written.addWhole(attemptId, message?.content ?? content, isPast)
      }
      case 'assistant/attempt':
        return written.addWhole(event.data.attemptId, writtenSoFar(event.data), isPast)
      case 'tool/call':
        return tools.call(event.data)
      case 'tool/result':
        return tools.result(event.data)
      case 'llm/retry': {
        const { message } = event.data
        return [{ update: { sessionUpdate: 'session_info_update', status: 'retrying', message } }]
      }
      case 'llm/notice': {
        const { notice } = event.data
        return [{ update: { sessionUpdate: 'session_info_update', notice } }]
      }
      case 'turn/end':
        // A tool result that arrives after this finds no call and is dropped.
        forget()
        return turnEndNotifications(event.data)
      default:
        // The page shows what its user says before it sends it.
        return []
    }
  }

  function takePast({ records, projections }: FollowItem & { type: 'snapshot' }) {
    const usage = contextPressureUsage(projections.values.contextPressure)
    // An empty snapshot neither resets the page nor clears the records, and its usage isn't marked
    // as history.
    if (records.length === 0) return usage
    // The replay tells everything from the start; calls still on record would otherwise be taken
    // for repeats and left out.
    forget()
    const events = records.map(({ event }) => event)
    // Collected before the replay because an attempt comes ahead of the message that completes it.
    // An attempt whose step has no such message is told, so that unfinished text isn't lost.
    const finished = new Set(
      events.flatMap((event) => (event.type === 'assistant/message' ? [stepOf(event.data)] : [])),
    )
    const past = events.flatMap((event) => {
      // Handled here because `takeEvent` ignores what users say.
      if (event.type === 'user/message') return [userMessage(event.data)]
      const isRepeated = event.type === 'assistant/attempt' && finished.has(stepOf(event.data))
      return isRepeated ? [] : takeEvent(event, true)
    })
    const reset = { update: { sessionUpdate: '__spindrel_history_reset' } }
    // The reset has to lead, so that the page clears its old view before the past arrives.
    return [reset, ...usage, ...past].map(asHistory)
  }

  return (item: FollowItem): SessionNotification[] => {
    if (item.type === 'snapshot') return takePast(item)
    if (item.type === 'event') return takeEvent(item.event)
    const { attemptId, chunk } = item.frame
    if (!chunk) return []
    const type = chunk.type === 'text-delta' ? 'text' : 'reasoning'
    return written.addPiece(attemptId, { type, text: chunk.text })
  }
}
