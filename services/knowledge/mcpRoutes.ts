/*
 * Answers JSON-RPC calls on one address, so that agents can search the courses. Each request first
 * passes the token check, then `METHODS` picks the function by the method's name, and its result
 * or error is wrapped together with the request's id. No session is kept between calls.
 */
import { Hono } from 'hono'
import { readCourseTexts, searchPassages } from './courseTexts'
import type { Grants } from './grants'

const PROTOCOL_VERSIONS = ['2025-06-18', '2025-03-26']

const SEARCH = {
  name: 'search_courses',
  description:
    'Finds passages of the courses in the knowledge base. Every word of the query must occur.',
  inputSchema: {
    type: 'object',
    properties: { query: { type: 'string', description: 'Words, separated by blanks' } },
    required: ['query'],
  },
}

interface RpcRequest {
  id?: string | number
  method: string
  params?: { protocolVersion?: string; name?: string; arguments?: { query?: unknown } }
}

type Reply = { result: object } | { error: { code: number; message: string } }

const failure = (code: number, message: string): Reply => ({ error: { code, message } })

function search(query: unknown): string {
  const found = searchPassages(readCourseTexts(), String(query ?? ''))
  // A query of blanks has no words and so matches no passage; the empty text then becomes this
  // notice.
  return found.map(({ course, text }) => `《${course}》\n${text}`).join('\n\n') || 'Nothing found.'
}

const METHODS: Record<string, (params: NonNullable<RpcRequest['params']>) => Reply> = {
  // A known version is answered with itself, any other with `2025-06-18`.
  initialize: ({ protocolVersion = '' }) => ({
    result: {
      protocolVersion: PROTOCOL_VERSIONS.find((one) => one === protocolVersion) ?? '2025-06-18',
      capabilities: { tools: {} },
      serverInfo: { name: 'knowledge-base', version: '1.0.0' },
    },
  }),
  ping: () => ({ result: {} }),
  'tools/list': () => ({ result: { tools: [SEARCH] } }),
  'tools/call': ({ name, arguments: given }) =>
    name === SEARCH.name
      ? { result: { content: [{ type: 'text', text: search(given?.query) }] } }
      : failure(-32602, `Unknown tool: ${name}`),
}

/** The courses, for agents whom the user has let in. */
export function mcpRoutes(grants: Grants) {
  const app = new Hono()
  // Registered before the handlers, since Hono runs them in that order; a GET without a valid
  // token therefore gets 401, not 405.
  app.use('/mcp', async (c, next) => {
    const token = /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '')?.[1] ?? ''
    if (grants.mayRead(token)) return next()
    return c.json({ error: 'invalid_token' }, 401, { 'www-authenticate': 'Bearer' })
  })
  app.post('/mcp', async (c) => {
    const { id, method, params = {} } = await c.req.json<RpcRequest>()
    // A notification wants no answer.
    if (id === undefined) return c.body(null, 202)
    // Looks at own keys only, otherwise a method named `toString` would find the function that
    // every object inherits.
    const answer = Object.hasOwn(METHODS, method) ? METHODS[method] : undefined
    const reply = answer?.(params) ?? failure(-32601, `Unknown method: ${method}`)
    return c.json({ jsonrpc: '2.0', id, ...reply })
  })
  // POST never gets here, because the handler above answers without calling `next`.
  app.all('/mcp', (c) => c.body(null, 405, { allow: 'POST' }))
  return app
}
