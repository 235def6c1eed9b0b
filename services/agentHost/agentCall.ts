import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { AgentMessage } from '../../src/shared/session'

/** One message to the agent, with whom it comes from. */
export interface AgentCall {
  c: Context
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
