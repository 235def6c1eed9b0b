import { isRecord } from '../../../../src/shared/isRecord'
import type { Meaning } from '../../failure/meanings'
import type { Refusal } from '../../failure/readRefusal'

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
const NEEDED =
  /^(?:model|messages|input|role|content|type|text|image_url|tools|tool_calls|id|function|name)$/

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
  return (body) => (NEEDED.test(field) ? body : (changed(body) as Body))
}

/** How services that speak the same protocol differ, by what they say to a request in another's form. */
const AMENDMENTS: Partial<Record<Meaning, (refusal: Refusal) => Amend>> = {
  'unknown field': withoutField,
  // Beside calls there is often no text.
  'text missing': () =>
    inMessages(({ content, ...message }) => ({ ...message, content: content ?? '' })),
}

export const shapesRequest = ({ meaning }: Refusal) => meaning in AMENDMENTS

/** Sends requests in the form that a service wants which has refused all this. */
export function withRequestForm(
  refused: readonly Refusal[],
  fetch: typeof globalThis.fetch,
): typeof globalThis.fetch {
  const amendments = refused.flatMap((refusal) => AMENDMENTS[refusal.meaning]?.(refusal) ?? [])
  if (amendments.length === 0) return fetch
  return (address, options) => {
    const body = JSON.parse(String(options?.body)) as Body
    const amended = amendments.reduce((form, amend) => amend(form), body)
    return fetch(address, { ...options, body: JSON.stringify(amended) })
  }
}
