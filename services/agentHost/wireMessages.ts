/*
 * Translates between the session's records and the JSON-RPC messages that the program exchanges.
 * Records, signs, questions and files are turned into messages, and fromMessage leads back from a
 * message to a record. Where something belongs in a session travels as offset and request id in
 * the extension part of _meta. The functions keep no state; only afterBeginning changes something
 * it is given, the set of begun calls.
 */
import { isUpdate } from '../../agent'
import type { AskedQuestions, FileEvent, SessionRecord, Sign } from '../../agent'
import { AGENT_METHODS, notificationMeta } from '../../src/shared/session'
import type {
  AgentMessage,
  ArtifactParams,
  EndTurnParams,
  QuestionRequest,
  SessionNotification,
} from '../../src/shared/session'

/** A record of the session as the program hears it, live or out of the past. */
export function toMessage(
  sessionId: string,
  record: SessionRecord,
  mode?: 'history',
): AgentMessage {
  const { offset, requestId } = record
  // Spreading undefined adds nothing, so a live message has no mode key at all.
  const place = { offset, requestId, ...(mode && { mode }) }
  // A record that is no update marks the end of a turn and carries the stop reason.
  if (!isUpdate(record)) {
    const { stopReason } = record
    const params: EndTurnParams = { sessionId, stopReason, _meta: { 'spindrel-ext': place } }
    return { jsonrpc: '2.0', method: AGENT_METHODS.endTurn, params }
  }
  // Place is spread after meta below, so the record's own offset and request id win over equal
  // keys in its meta.
  const { update, meta } = record
  const params: SessionNotification = {
    sessionId,
    update,
    _meta: { 'spindrel-ext': { ...meta, ...place } },
  }
  return { jsonrpc: '2.0', method: AGENT_METHODS.update, params }
}

function updateOf(sign: Sign): SessionNotification['update'] {
  switch (sign.type) {
    case 'call': {
      const { toolCallId, toolName: title } = sign
      return { sessionUpdate: 'tool_call', toolCallId, title, status: 'pending' }
    }
    // The call was already shown as pending. Marking it failed keeps it from looking as if it were
    // still to come.
    case 'no call':
      return {
        sessionUpdate: 'tool_call_update',
        toolCallId: sign.toolCallId,
        status: 'failed',
      }
    case 'retry':
      return { sessionUpdate: 'session_info_update', status: 'retrying', message: sign.reason }
    // Carries no status and no message; that it arrives is all it tells.
    case 'alive':
      return { sessionUpdate: 'session_info_update' }
  }
}

/** What the program hears of a model at work that has nothing to show yet. */
export function toSign(sessionId: string, requestId: string, sign: Sign): AgentMessage {
  // False spreads to nothing, so only the sign of a call carries a tool name.
  const tool = sign.type === 'call' && { toolName: sign.toolName }
  const params: SessionNotification = {
    sessionId,
    update: updateOf(sign),
    _meta: { 'spindrel-ext': { requestId, ...tool } },
  }
  return { jsonrpc: '2.0', method: AGENT_METHODS.update, params }
}

/** A call that was told when it began is not told as a new one. */
export function afterBeginning(record: SessionRecord, begun: Set<unknown>): SessionRecord {
  if (!isUpdate(record) || record.update.sessionUpdate !== 'tool_call') return record
  // Set.delete tells whether the id was there, so the test and the forgetting are one step. With
  // "t1" in the set, its first tool_call becomes a tool_call_update; a later one with that id
  // would pass unchanged.
  if (!begun.delete(record.update.toolCallId)) return record
  return { ...record, update: { ...record.update, sessionUpdate: 'tool_call_update' } }
}

/** Sessions used to be kept as the messages that told of them. */
export function fromMessage(line: unknown): unknown {
  const { method, params } = (line ?? {}) as AgentMessage
  // A line without a method is already a record and stays as it is, as does null.
  if (!method) return line
  const notification = params as SessionNotification & EndTurnParams
  // Takes the place out of the meta and leaves the rest as the record's meta, the reverse of how
  // toMessage puts them together.
  const { offset, requestId = '', ...meta } = notificationMeta(notification)
  const place = { offset, time: 0, requestId }
  if (method === AGENT_METHODS.endTurn) return { ...place, stopReason: notification.stopReason }
  return { ...place, update: notification.update, meta }
}

/**
 * Unlike the other messages built here, this one has an id, which makes it a request. The answer
 * comes back under the same id.
 */
export function toQuestion(
  sessionId: string,
  id: string,
  { toolCallId, questions }: AskedQuestions,
): AgentMessage {
  const params: QuestionRequest = { sessionId, toolCallId, questions }
  return { jsonrpc: '2.0', id, method: AGENT_METHODS.question, params }
}

/**
 * The name is the last part of the path: "plans/room.md" gives "room.md".
 */
export function toArtifact(sessionId: string, path: string, event: FileEvent): AgentMessage {
  const artifact = { uri: path, name: path.split('/').pop() ?? path }
  const params: ArtifactParams = { sessionId, artifact, event }
  return { jsonrpc: '2.0', method: AGENT_METHODS.artifact, params }
}
