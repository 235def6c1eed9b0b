import { once } from 'node:events'
import { createServer } from 'node:http'
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { STRICT_SERVICES } from '../../agent/testing/strictServices'
import type { StrictService } from '../../agent/testing/strictServices'
import type { CustomModelProtocol } from '../../src/shared/customModels'
import { tokensOf } from './knownShare'
import { eventsOf } from './modelServiceWire'
import type { ServiceReply } from './modelServiceWire'

/** What each answer is said to have taken. */
export const ANSWER_TOKENS = 50

export interface NextReply extends ServiceReply {
  /** Before anything comes, as while a long request is read. */
  startMs?: number
  /** Before each event of the answer. */
  pauseMs?: number
  /** Comes instead of an answer. */
  refusal?: { status: number; message: string }
  /** The connection breaks after so many events. */
  cutAfter?: number
}

/** A request for an answer. */
export interface Asked {
  api: CustomModelProtocol
  headers: IncomingHttpHeaders
  body: Record<string, any>
  /** When the first byte of the answer left, in ms since 1970. */
  answeredAt?: number
}

const PROTOCOLS: Record<string, CustomModelProtocol> = {
  '/v1/chat/completions': 'openai-completions',
  '/v1/responses': 'openai-responses',
  '/v1/messages': 'anthropic-messages',
}

const keyIn = ({ authorization = '', ...headers }: IncomingHttpHeaders) =>
  headers['x-api-key'] ?? authorization.replace(/^Bearer /, '')

async function bodyOf(request: IncomingMessage) {
  let text = ''
  for await (const chunk of request) text += chunk
  return JSON.parse(text)
}

function send(response: ServerResponse, { status, body }: { status: number; body: object }): void {
  response.writeHead(status, { 'content-type': 'application/json' })
  response.end(JSON.stringify(body))
}

const refuse = (response: ServerResponse, status: number, message: string) =>
  send(response, { status, body: { error: { message } } })

/**
 * A model service on this machine that speaks the three protocols. It says what stands in `replies`, one
 * for each request, and after that a greeting; the fields can be changed while it runs.
 */
export async function startModelService(key = 'sk-of-the-model-service') {
  const server = createServer((request, response) => void serve(request, response))
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo

  const service = {
    /** Right for all three protocols. */
    baseURL: `http://127.0.0.1:${port}/v1`,
    key,
    models: [
      { id: 'small', name: 'Small' },
      { id: 'vendor/large', name: 'Large' },
    ],
    replies: [] as NextReply[],
    asked: [] as Asked[],
    /** In tokens; requests without room for their answer are refused, and all are counted. */
    contextWindow: undefined as number | undefined,
    /** Whose wishes it has for the messages of a conversation. */
    strictAs: undefined as StrictService | undefined,
    /** Comes before what stands in `replies`. */
    interject: (_asked: Asked): NextReply | undefined => undefined,
    close(): void {
      server.closeAllConnections()
      server.close()
    },
  }

  async function answer(response: ServerResponse, asked: Asked): Promise<void> {
    const { api, body } = asked
    const { contextWindow, strictAs } = service
    const refused = strictAs && STRICT_SERVICES[strictAs](body.messages)
    if (refused) return send(response, refused)
    const size = tokensOf(body)
    const { max_tokens: wanted = 0 } = body
    if (contextWindow && size + wanted > contextWindow) {
      const limit = `This model's maximum context length is ${contextWindow} tokens.`
      const parts = `(${size} in the messages, ${wanted} in the completion)`
      return refuse(
        response,
        400,
        `${limit} However, you requested ${size + wanted} tokens ${parts}.`,
      )
    }
    const reply: NextReply = {
      ...(contextWindow && { usage: [size, ANSWER_TOKENS] }),
      ...(service.interject(asked) ??
        service.replies.shift() ?? { text: `Hello from ${body.model}` }),
    }
    const { refusal, startMs = 0, pauseMs = 0, cutAfter = Infinity } = reply
    if (startMs) await wait(startMs)
    if (refusal) return refuse(response, refusal.status, refusal.message)
    response.writeHead(200, { 'content-type': 'text/event-stream' })
    for (const [index, event] of eventsOf(api, reply).entries()) {
      if (index === cutAfter) return void setTimeout(() => response.destroy(), 20)
      if (pauseMs) await wait(pauseMs)
      asked.answeredAt ??= performance.timeOrigin + performance.now()
      response.write(`data: ${JSON.stringify(event)}\n\n`)
    }
    response.end(api === 'openai-completions' ? 'data: [DONE]\n\n' : '')
  }

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { headers } = request
    const { pathname } = new URL(request.url!, service.baseURL)
    const given = keyIn(headers)
    // Services like to repeat the key that they refuse.
    if (given !== service.key) return refuse(response, 401, `Incorrect API key provided: ${given}`)
    if (pathname === '/v1/models') {
      response.end(JSON.stringify({ data: service.models }))
      return
    }
    const api = PROTOCOLS[pathname]
    if (!api) return refuse(response, 404, `No such path: ${pathname}`)
    const asked = { api, headers, body: await bodyOf(request) }
    service.asked.push(asked)
    await answer(response, asked)
  }

  return service
}

export type ModelService = Awaited<ReturnType<typeof startModelService>>
