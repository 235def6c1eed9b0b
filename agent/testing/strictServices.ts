/**
 * Imitates how strict model services turn down a request, without any network. Each check in the
 * table takes the messages of one request and answers with the status and body of a refusal, or
 * with undefined if it accepts them. The checks keep no state, and some contradict each other, so
 * one form of a history can't suit them all.
 */
type Message = Record<string, any>

interface Refused {
  status: number
  body: object
}

/**
 * What is in others lands beside the message, inside the inner error object.
 */
const error = (message: string, status = 400, others = {}): Refused => ({
  status,
  body: { error: { message, ...others } },
})

/**
 * The default covers a missing field, the fallback after it one that is null.
 */
const callsIn = ({ tool_calls: calls = [] }: Message): Message[] => calls ?? []
const isAnswer = ({ role }: Message) => role === 'assistant'

/** Every call has its result right after it, and every result its call. */
function openCall(messages: Message[]): string | undefined {
  // Ids of the last message's calls that still wait for their result.
  let open: string[] = []
  for (const message of messages)
    if (message.role === 'tool') {
      // Also true for a second result of the same call, since the first has taken the id out.
      if (!open.includes(message.tool_call_id)) return message.tool_call_id
      open = open.filter((id) => id !== message.tool_call_id)
    } else if (open.length > 0) return open[0]
    else open = callsIn(message).map(({ id }) => id)
  // Calls at the very end have had no chance of a result, and count as open too.
  return open[0]
}

const THOUGHTS = ['reasoning_content', 'reasoning', 'reasoning_details']

/** What services refuse in the messages of a request, and the words that they have for it. */
export const STRICT_SERVICES = {
  // An empty string is enough here, but every answer needs the field, even one without calls.
  deepseek: (messages) =>
    messages.some((one) => isAnswer(one) && one.reasoning_content === undefined)
      ? error('The `reasoning_content` in the thinking mode must be passed back to the API.')
      : undefined,
  kimi(messages) {
    // Unlike the check above, this one looks only at messages with calls, and an empty thought
    // counts as missing.
    const at = messages.findIndex((one) => callsIn(one).length > 0 && !one.reasoning_content)
    const missing = 'reasoning_content is missing in assistant tool call message'
    return at < 0 ? undefined : error(`thinking is enabled but ${missing} at index ${at}`)
  },
  mistral(messages) {
    // The first message at fault decides; within it, order comes before ids, and ids before
    // thoughts.
    for (const [index, message] of messages.entries()) {
      if (message.role === 'user' && messages[index - 1]?.role === 'tool')
        return error("Unexpected role 'user' after role 'tool'", 400, {
          type: 'invalid_request_message_order',
        })
      const strange = callsIn(message).find(({ id }) => !/^[a-z\d]{9}$/i.test(id))
      if (strange) {
        const form = 'a-z, A-Z, 0-9, with a length of 9'
        return error(`Tool call id was ${strange.id} but must be ${form}.`)
      }
      // The mere presence of a field counts, whatever its value.
      const field = THOUGHTS.find((name) => name in message)
      if (!field) continue
      const loc = ['body', 'messages', index, message.role, field]
      const msg = 'Extra inputs are not permitted'
      // This refusal has another status and a list under detail, so a reader that looks only for
      // error.message finds nothing.
      return { status: 422, body: { detail: [{ type: 'extra_forbidden', loc, msg, input: 'Hm' }] } }
    }
  },
  groq(messages) {
    // Refuses the very field that deepseek demands, even when it is empty.
    const at = messages.findIndex((one) => 'reasoning_content' in one)
    const words = "property 'reasoning_content' is unsupported"
    return at < 0 ? undefined : error(`'messages.${at}' : for 'role:assistant' ${words}`)
  },
  /** As the templates of many models count. */
  vllm(messages) {
    // Results and answers with calls don't count: user, call, result, answer is read as user,
    // assistant.
    const talk = messages.filter(
      (one) => one.role === 'user' || (isAnswer(one) && callsIn(one).length === 0),
    )
    // Even places belong to the user, so a talk that begins with an answer is refused, as are two
    // user messages in a row.
    return talk.some(({ role }, index) => role !== ['user', 'assistant'][index % 2])
      ? error('Conversation roles must alternate user/assistant/user/assistant/...')
      : undefined
  },
  openai: (messages) =>
    openCall(messages)
      ? error(
          "An assistant message with 'tool_calls' must be followed by tool messages responding to each 'tool_call_id'.",
        )
      : undefined,
  // Only the first call of a message needs a signature; those beside it may lack one.
  gemini: (messages) =>
    messages.some((one) =>
      callsIn(one)
        .slice(0, 1)
        .some((call) => !call.extra_content?.google?.thought_signature),
    )
      ? error('Function call is missing a thought_signature in functionCall parts.')
      : undefined,
  // The real reason is a JSON string within the metadata, so it has to be parsed once more; the
  // outer message tells nothing of it.
  openrouter: (messages) =>
    messages.some((one) => callsIn(one).length > 0 && !one.reasoning_details)
      ? error('Provider returned error', 400, {
          metadata: {
            raw: JSON.stringify(
              error(
                'Gemini models require OpenRouter reasoning details to be preserved in each request.',
              ).body,
            ),
          },
        })
      : undefined,
} satisfies Record<string, (messages: Message[]) => Refused | undefined>

/**
 * Stays a union of the exact names because satisfies checks the table without widening its keys to
 * string.
 */
export type StrictService = keyof typeof STRICT_SERVICES
