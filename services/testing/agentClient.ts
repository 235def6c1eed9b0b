import { randomUUID } from 'node:crypto'
import { AGENT_METHODS, CONNECTION_ID_HEADER } from '../../src/shared/session'
import type { AgentMessage } from '../../src/shared/session'
import type { Workplace } from './workplace'

export interface Conversation {
  id: string
  link: string
  token: string
  sandbox_id: string
  session_id: string
  e2b_data_endpoint: string
}

const BASE = '/zobrin/quenloft/v1/cloud_agent'

/** A signed-in user's way to cloud agents. */
export async function createAgentUser({ post, signIn }: Workplace) {
  const user = await signIn()
  const ask = async (name: string, body: object) => (await post(`${BASE}/${name}`, body, user)).body
  return {
    ask,
    converse: async (request: object = { force_new_session: true }): Promise<Conversation> =>
      (await ask('conversation', request)).data,
  }
}

/** One connection to an agent, with everything that it has said. */
export async function connect({ link, token, session_id: sessionId }: Conversation) {
  const heard: AgentMessage[] = []
  const waiting = new Set<() => void>()
  const Authorization = `Bearer ${token}`
  const stream = await fetch(link, { headers: { Authorization } })
  const connection = stream.headers.get(CONNECTION_ID_HEADER)!

  async function listen() {
    let rest = ''
    const decoder = new TextDecoder()
    for await (const bytes of stream.body as unknown as AsyncIterable<Uint8Array>) {
      const lines = (rest + decoder.decode(bytes, { stream: true })).split('\n')
      rest = lines.pop()!
      for (const line of lines) if (line.startsWith('data: ')) heard.push(JSON.parse(line.slice(6)))
      for (const look of waiting) look()
    }
  }
  const ended = listen().catch(() => {})

  /** The first message that fits, also one that came before. */
  const next = (fits: (message: AgentMessage) => boolean) =>
    new Promise<AgentMessage>((resolve) => {
      const look = () => {
        const found = heard.find(fits)
        if (!found) return
        waiting.delete(look)
        resolve(found)
      }
      waiting.add(look)
      look()
    })

  async function send(message: Partial<AgentMessage>) {
    const headers = { Authorization, [CONNECTION_ID_HEADER]: connection }
    const body = JSON.stringify({ jsonrpc: '2.0', ...message })
    const response = await fetch(link, { method: 'POST', headers, body })
    const text = await response.text()
    return { status: response.status, body: text ? (JSON.parse(text) as AgentMessage) : undefined }
  }

  return {
    heard,
    ended,
    next,
    send,
    /** Answers once the past has been heard. */
    async load() {
      const id = randomUUID()
      const params = { sessionId }
      const { body } = await send({ id, method: AGENT_METHODS.loadSession, params })
      return body?.error ? body : next((message) => message.id === id)
    },
    /** Answers once the turn has ended; with the refusal when it is refused. */
    async prompt(prompt: unknown) {
      const id = randomUUID()
      const params = { sessionId, prompt }
      const { body } = await send({ id, method: AGENT_METHODS.prompt, params })
      return body?.error ?? (await next((message) => message.id === id)).result
    },
    updates: (kind: string) =>
      heard
        .filter(({ method }) => method === AGENT_METHODS.update)
        .map(({ params }) => params as { update: Record<string, any>; _meta: Record<string, any> })
        .filter(({ update }) => update.sessionUpdate === kind),
  }
}
