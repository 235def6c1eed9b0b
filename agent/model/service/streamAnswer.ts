import type { ModelMessage, TextStreamPart, ToolSet } from 'ai'
import type { Tool } from '../../tools/tool'
import { brokenOff, failedEnd } from '../answer/failedEnd'
import { createReply } from '../answer/reply'
import type { Listener, ModelReply } from '../answer/reply'
import { failureWithoutKey, notUnderstood, toFailure } from '../failure/failure'
import type { ModelFailure } from '../failure/failure'
import { isGuess } from '../failure/meanings'
import type { Refusal } from '../failure/readRefusal'
import { reasonIn } from '../failure/reasons'
import type { ModelSettings } from '../settings'
import { withCachePoints } from './cachePoints'
import { watchConnection } from './connection'
import { askInForm, isForForm } from './form/askInForm'
import { inForm } from './form/conversationForm'
import { openModel } from './openModel'

export interface ModelRequest {
  system: string
  messages: ModelMessage[]
  tools: Tool[]
  signal: AbortSignal
  /** The longest answer, in tokens; without it some services end theirs early. */
  maxTokens?: number
}

/** What the library says when the service gave no reason for its end. */
const NO_REASONS = new Set(['error', 'other'])

/** What the library reports of an answer that just stops. */
const UNENDED = ['InvalidResponseDataError', 'NoOutputGeneratedError'] as const

/** Models whose last answer just stopped, by their services: when the next does too, it is their way to end. */
const withoutEnds = new Set<string>()

async function open(
  settings: ModelSettings,
  { system, messages, tools, signal, maxTokens }: ModelRequest,
  refused: readonly Refusal[],
  fetch: typeof globalThis.fetch,
): Promise<AsyncIterable<TextStreamPart<ToolSet>>> {
  const { jsonSchema, streamText } = await import('ai')
  // It would write them to the output, which belongs to others.
  globalThis.AI_SDK_LOG_WARNINGS = false
  const definitions = tools.map(({ name, description, properties, required }) => [
    name,
    { description, inputSchema: jsonSchema({ type: 'object', properties, required }) },
  ])
  return streamText({
    model: await openModel(settings, refused, fetch),
    ...withCachePoints(settings, system, inForm(messages, refused)),
    tools: Object.fromEntries(definitions) as ToolSet,
    maxOutputTokens: maxTokens,
    maxRetries: 0,
    abortSignal: signal,
    onError: () => {},
  }).fullStream
}

async function readAnswer(
  settings: ModelSettings,
  request: ModelRequest,
  refused: readonly Refusal[],
  heard: Listener,
): Promise<ModelReply> {
  const name = `${settings.api} ${settings.url} ${settings.model}`
  const connection = watchConnection(heard.alive)
  const { reply, take, end } = createReply(settings, heard)
  let isWhole = false
  let strange: ModelFailure | undefined
  const ai = await import('ai')
  try {
    for await (const part of await open(settings, request, refused, connection.fetch)) {
      take(part)
      if (part.type === 'error') {
        const { error } = part
        // Services add records of their own, among which the answer goes on.
        if (ai.TypeValidationError.isInstance(error) && !reasonIn(error.value))
          strange ??= notUnderstood(error.value)
        // An end without a reason, or before a beginning, is judged below.
        else if (!UNENDED.some((one) => ai[one].isInstance(error))) {
          const failure = toFailure(error)
          // A request whose answer has begun was granted, whatever the words now sound like.
          const isForRequest = isForForm(failure.refusal) || isGuess(failure.refusal)
          throw reply.text && isForRequest ? brokenOff(failure.message) : failure
        }
      }
      if (part.type === 'finish-step') {
        const failure = failedEnd(part.rawFinishReason ?? '')
        if (failure) throw failure
        isWhole = Boolean(part.rawFinishReason) || !NO_REASONS.has(part.finishReason)
      }
    }
    isWhole ||= connection.isDone()
  } finally {
    end(isWhole)
  }
  request.signal.throwIfAborted()
  if (isWhole) {
    withoutEnds.delete(name)
    return reply
  }
  // What broke off after it had begun well goes on.
  if (connection.hasBroken() || (strange && !reply.text)) throw connection.failure(strange)
  if (withoutEnds.has(name)) return reply
  withoutEnds.add(name)
  throw connection.failure()
}

/** One streamed answer of a model. */
export async function streamAnswer(
  settings: ModelSettings,
  request: ModelRequest,
  heard: Listener,
): Promise<ModelReply> {
  try {
    return await askInForm(settings, (refused) => readAnswer(settings, request, refused, heard))
  } catch (error) {
    request.signal.throwIfAborted()
    throw failureWithoutKey(error, settings.key)
  }
}
