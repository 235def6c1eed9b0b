import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { AgentMessage } from '../../src/shared/session'

/** One message to the agent, with whom it comes from. */
export interface AgentCall {
  c: Context<{ Bindings: HttpBindings }>
  message: AgentMessage
  sandboxId: string
  /** The event stream that hears what comes of it. */
  connection: string
}

export const answer = ({ c, message: { id } }: AgentCall, result: unknown) =>
  c.json({ jsonrpc: '2.0', id, result })

export const refuse = (
  { c, message: { id } }: AgentCall,
  error: { code: number; message: string },
  status = 200,
) => c.json({ jsonrpc: '2.0', id, error }, status as ContentfulStatusCode)

/** What comes of it is told in the event stream. */
export const accept = ({ c }: AgentCall) => c.body(null, 202)

/** The agent has the message, but its sender can't know that. */
export function loseReply({ c }: AgentCall, status: number) {
  if (status > 0) return c.text('unavailable', status as ContentfulStatusCode)
  c.env.incoming.socket.destroy()
  return c.body(null)
}
