import type { ModelSettings } from '../settings'

type Body = Record<string, unknown>
type Message = Record<string, unknown>

type Amend = (body: Body) => Body

const inMessages =
  (amend: (message: Message) => Message): Amend =>
  ({ messages, ...body }) => ({
    ...body,
    messages: (messages as Message[] | undefined)?.map(amend),
  })

/** What a model thought before it used tools goes back with its calls. */
const withThoughts = (toThought: (thought: unknown) => unknown): Amend =>
  inMessages((message) =>
    message.tool_calls
      ? { ...message, reasoning_content: toThought(message.reasoning_content) }
      : message,
  )

const LIMITS = ['max_tokens', 'max_completion_tokens', 'max_output_tokens']

/** The longest answer that a refusal allows; none at all when it names no length. */
function withShorterAnswer(refusal: string): Amend {
  const numbers = [...refusal.matchAll(/\d{3,}/g)].map(Number)
  return (body) => {
    const limits = LIMITS.filter((name) => body[name] !== undefined).map((name) => {
      const fitting = numbers.filter((number) => number < Number(body[name]))
      return [name, fitting.length > 0 ? Math.max(...fitting) : undefined]
    })
    return { ...body, ...Object.fromEntries(limits) }
  }
}

interface Amendment {
  /** Refusals that say so are mended by it. */
  refusal: RegExp
  from(refusal: string): Amend
}

/** Where services that speak the same protocol differ; tried in this order. */
const AMENDMENTS: Amendment[] = [
  {
    refusal: /max_completion_tokens/,
    from:
      () =>
      ({ max_tokens, ...body }) => ({ max_completion_tokens: max_tokens, ...body }),
  },
  // Where the conversation is too long as well, it is shortened.
  { refusal: /^(?!.*(?:context|input)).*max_\w*tokens/is, from: withShorterAnswer },
  { refusal: /stream_options/, from: () => (body) => ({ ...body, stream_options: undefined }) },
  {
    refusal: /effort|output_config/,
    from:
      () =>
      ({ reasoning_effort: _effort, reasoning: _reasoning, output_config: _config, ...body }) =>
        body,
  },
  // Some want a thought with every call, be it empty, others none at all.
  { refusal: /reasoning_content/, from: () => withThoughts((thought = '') => thought) },
  { refusal: /reasoning_content/, from: () => withThoughts(() => undefined) },
  // Beside calls there is often no text.
  {
    refusal: /content\b.*\b(?:null|none|required|string)/i,
    from: () => inMessages(({ content, ...message }) => ({ ...message, content: content ?? '' })),
  },
]

/** What was learnt of each model, by its service's address and its name. */
const learnt = new Map<string, Map<Amendment, Amend>>()

/** Sends a request that is refused for one of its fields again, in the form that the service wants. */
export function withAmendments(
  { url, model }: ModelSettings,
  fetch: typeof globalThis.fetch,
): typeof globalThis.fetch {
  const name = `${url} ${model}`
  return async (address, options) => {
    const made = new Map(learnt.get(name))
    const amended = () => {
      const body = JSON.parse(String(options?.body)) as Body
      return JSON.stringify([...made.values()].reduce((form, amend) => amend(form), body))
    }
    for (;;) {
      const response = await fetch(
        address,
        made.size > 0 ? { ...options, body: amended() } : options,
      )
      if (response.ok) {
        learnt.set(name, made)
        return response
      }
      const refusal = await response.clone().text()
      const next = AMENDMENTS.find((one) => !made.has(one) && one.refusal.test(refusal))
      if (!next) return response
      made.set(next, next.from(refusal))
    }
  }
}
