import { isRecord } from '../../../src/shared/isRecord'
import type { Meaning } from '../failure/meanings'
import { readRefusal } from '../failure/readRefusal'
import type { Refusal } from '../failure/readRefusal'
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

/** Without these no request means anything. */
const NEEDED = new Set(
  'model messages input role content type text image_url tools tool_calls id function name'.split(
    ' ',
  ),
)

/** What a tool takes is no part of the protocol. */
const OF_TOOLS = new Set(['parameters', 'input_schema', 'input'])

/** The field goes by the other name, if it has one, or is left out, wherever in a request it stands. */
function withoutField({ field = '', instead }: Refusal): Amend {
  const changed = (value: unknown, name = ''): unknown => {
    if (Array.isArray(value)) return value.map((one) => changed(one))
    if (!isRecord(value) || OF_TOOLS.has(name)) return value
    const fields = Object.entries(value).map(([key, one]) =>
      key === field ? [instead, one] : [key, changed(one, key)],
    )
    return Object.fromEntries(fields.filter(([key]) => key !== undefined))
  }
  return (body) => (NEEDED.has(field) ? body : (changed(body) as Body))
}

/** How services that speak the same protocol differ, by what they say to a request in another's form. */
const AMENDMENTS: Partial<Record<Meaning, (refusal: Refusal) => Amend>> = {
  'unknown field': withoutField,
  // Beside calls there is often no text.
  'text missing': () =>
    inMessages(({ content, ...message }) => ({ ...message, content: content ?? '' })),
}

/** What was learnt of each model, by its service's address and its name. */
const learnt = new Map<string, Map<string, Amend>>()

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
      const refusal = readRefusal(await response.clone().text(), response.status)
      const reason = [refusal.meaning, refusal.field].join(' ')
      const amendment = AMENDMENTS[refusal.meaning]
      if (!amendment || made.has(reason)) return response
      made.set(reason, amendment(refusal))
    }
  }
}
