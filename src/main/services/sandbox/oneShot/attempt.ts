/*
 * Sends one prompt over a freshly opened agent session and gathers the reply into one string. Text
 * arrives through the chunk callback, which extends the answer and passes the piece on, while an
 * error seen on the message stream is kept aside until the prompt settles. Stop reason, answer and
 * kept error are then judged together, and the opened session is closed whether the attempt
 * returns or throws.
 */
import type { OneShotPrompt } from '../../../../shared/hostServices'
import { isHistory, SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import type { ContentBlock, SessionNotification } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import type { SandboxConversation } from '../backend/types'
import { agentFailure } from '../cloud/agentFailure'
import type { AgentFailure } from '../cloud/agentFailure'
import { openAgentSession } from '../cloud/agentClient'
import { timedRequest } from '../cloud/timedRequest'
import type { HttpFailure } from '../cloud/timedRequest'
import { placeOf } from '../orchestrator/sessionPlace'
import type { OneShotOptions } from './types'

interface AttemptResult {
  answer: string
  stopReason: string
}

const textOf = (notification: SessionNotification): string => {
  const { update } = notification
  // Replayed history yields an empty string, so earlier replies do not become part of this answer.
  if (update.sessionUpdate !== 'agent_message_chunk' || isHistory(notification)) return ''
  if (typeof update.content === 'string') return update.content
  // Missing content falls back to empty text. A block { text: 'Hi' } without a type counts as text
  // and gives 'Hi'; a block of another type gives ''.
  const { type = 'text', text = '' } = (update.content ?? {}) as { type?: string; text?: string }
  return type === 'text' ? text : ''
}

/**
 * A stopReason among the fields makes preferHttpFailure keep this error instead of replacing it
 * with a recent HTTP failure.
 */
const failure = (message: string, fields: object) => Object.assign(new Error(message), fields)

/** Ends that look normal to the protocol but are failures to whoever asked. */
function judge(answer: string, stopReason: string, streamError?: AgentFailure): void {
  // Refusal and token limit come before the stream error, so they win when both are present. Text
  // received so far becomes the message.
  if (stopReason === 'refusal')
    throw failure(answer || '模型拒绝生成，内容可能包含敏感信息', { stopReason })
  if (stopReason === 'max_tokens')
    throw failure(answer || '模型生成达到最大 token 限制', { stopReason })
  if (streamError || stopReason === 'error')
    throw failure(streamError?.message || '沙箱会话已失效（session not bound）', {
      code: streamError?.code ?? SESSION_NOT_BOUND_CODE,
      stopReason: 'error',
    })
}

/** One prompt on a session of its own, which is closed when it has ended. */
export async function attemptOneShot(
  prompt: OneShotPrompt,
  conversation: SandboxConversation,
  options: OneShotOptions,
  onHttpError: (failure: HttpFailure) => void,
): Promise<AttemptResult> {
  const { model, onChunk, logPrefix = '[sandbox-oneshot]' } = options
  let streamError: AgentFailure | undefined
  const session = await openAgentSession({
    place: placeOf(conversation),
    fetch: (purpose, url, init) =>
      timedRequest(url, init, { purpose, sandboxId: conversation.sandbox_id, onHttpError }),
    onMessage(message) {
      if (typeof message.error?.code === 'number') streamError = agentFailure(message.error)
    },
    onClosed: () => {},
  })
  try {
    if (model)
      await session.setModel(model).catch((error: unknown) => {
        hostLog.warn(`${logPrefix} setModel failed:`, error)
      })
    let answer = ''
    const blocks: ContentBlock[] =
      typeof prompt === 'string' ? [{ type: 'text', text: prompt }] : prompt
    const result = await session
      .prompt({
        prompt: blocks,
        _meta: { 'spindrel-ext': { model: model ?? '' } },
        onChunk(notification) {
          const text = textOf(notification)
          if (!text) return
          answer += text
          onChunk?.(text)
        },
      })
      .catch((error: unknown) => {
        // With a stream error noted, the rejection becomes an 'error' stop, so judge throws the
        // agent's own message and code. Without one, the rejection itself goes up.
        if (!streamError) throw error
        return { stopReason: 'error' }
      })
    const stopReason = result?.stopReason ?? ''
    judge(answer, stopReason, streamError)
    return { answer, stopReason }
  } finally {
    session.close()
  }
}
