import type { ModelSettings } from './settings'

type Body = Record<string, unknown>
type Message = Record<string, unknown>

interface Amendment {
  /** A refusal that says so is mended by it. */
  field: string
  amend(body: Body): Body
}

/** What a model thought before it used tools goes back with its calls. */
const withThoughts =
  (toThought: (thought: unknown) => unknown) =>
  ({ messages, ...body }: Body): Body => ({
    ...body,
    messages: (messages as Message[]).map((message) =>
      message.tool_calls
        ? { ...message, reasoning_content: toThought(message.reasoning_content) }
        : message,
    ),
  })

/** Where services that speak the same protocol differ; tried in this order. */
const AMENDMENTS: Amendment[] = [
  {
    field: 'max_completion_tokens',
    amend: ({ max_tokens, ...body }) => ({ ...body, max_completion_tokens: max_tokens }),
  },
  { field: 'stream_options', amend: (body) => ({ ...body, stream_options: undefined }) },
  // Some want a thought with every call, be it empty, others none at all.
  { field: 'reasoning_content', amend: withThoughts((thought = '') => thought) },
  { field: 'reasoning_content', amend: withThoughts(() => undefined) },
]

/** What was learnt of each model, by its service's address and its name. */
const learnt = new Map<string, Amendment[]>()

/** Sends a request that is refused for one of its fields again, in the form that the service wants. */
export function withAmendments(
  { url, model }: ModelSettings,
  fetch: typeof globalThis.fetch,
): typeof globalThis.fetch {
  const name = `${url} ${model}`
  return async (address, options) => {
    const made = [...(learnt.get(name) ?? [])]
    const amended = () => {
      const body = JSON.parse(String(options?.body)) as Body
      return JSON.stringify(made.reduce((form, { amend }) => amend(form), body))
    }
    for (;;) {
      const response = await fetch(
        address,
        made.length > 0 ? { ...options, body: amended() } : options,
      )
      if (response.ok) {
        learnt.set(name, made)
        return response
      }
      const refusal = await response.clone().text()
      const next = AMENDMENTS.find((one) => !made.includes(one) && refusal.includes(one.field))
      if (!next) return response
      made.push(next)
    }
  }
}
