import type { CustomModelProtocol } from '../../src/shared/customModels'

interface ToolUse {
  name: string
  /** A text stands as it is, also when it is no JSON. */
  args: object | string
}

/** What a model says to one request. */
export interface ServiceReply {
  thought?: string
  text?: string
  call?: ToolUse
  /** Several at once. */
  calls?: ToolUse[]
  /** Tokens of the conversation and of this answer. */
  usage?: [input: number, output: number]
}

interface Said {
  thought: string
  /** The text as it comes. */
  pieces: string[]
  calls: Array<{ id: string; name: string; args: string }>
  usage: [input: number, output: number]
}

const completions = ({ thought, pieces, calls, usage: [input, output] }: Said): object[] => {
  const delta = (fields: object) => ({ choices: [{ index: 0, delta: fields }] })
  const called = calls.map(({ id, name, args }, index) => ({
    index,
    id,
    function: { name, arguments: args },
  }))
  return [
    ...(thought ? [delta({ reasoning_content: thought })] : []),
    ...pieces.map((content) => delta({ content })),
    ...called.map((call) => delta({ tool_calls: [call] })),
    { choices: [{ index: 0, delta: {}, finish_reason: calls.length > 0 ? 'tool_calls' : 'stop' }] },
    {
      choices: [],
      usage: { prompt_tokens: input, completion_tokens: output, total_tokens: input + output },
    },
  ]
}

const responses = ({ thought, pieces, calls, usage: [input, output] }: Said): object[] => {
  const item = (state: string, output_index: number, fields: object) => ({
    type: `response.output_item.${state}`,
    output_index,
    item: fields,
  })
  const reasoning = { type: 'reasoning', id: 'r1', summary: [] }
  const message = { type: 'message', id: 'm1' }
  const summary = { type: 'response.reasoning_summary_text.delta', item_id: 'r1', summary_index: 0 }
  return [
    { type: 'response.created', response: { id: 'r', created_at: 1, model: 'm' } },
    ...(thought
      ? [item('added', 0, reasoning), { ...summary, delta: thought }, item('done', 0, reasoning)]
      : []),
    item('added', 1, message),
    ...pieces.map((delta) => ({ type: 'response.output_text.delta', item_id: 'm1', delta })),
    item('done', 1, message),
    ...calls.flatMap(({ id, name, args }, index) => {
      const called = { type: 'function_call', id: `f-${id}`, call_id: id, name }
      return [
        item('added', index + 2, { ...called, arguments: '' }),
        item('done', index + 2, { ...called, arguments: args, status: 'completed' }),
      ]
    }),
    {
      type: 'response.completed',
      response: { usage: { input_tokens: input, output_tokens: output } },
    },
  ]
}

const messages = ({ thought, pieces, calls, usage: [input, output] }: Said): object[] => {
  const block = (index: number, content_block: object, deltas: object[]) => [
    { type: 'content_block_start', index, content_block },
    ...deltas.map((delta) => ({ type: 'content_block_delta', index, delta })),
    { type: 'content_block_stop', index },
  ]
  const start = { id: 'm', model: 'm', role: 'assistant', usage: { input_tokens: input } }
  const written = pieces.map((text) => ({ type: 'text_delta', text }))
  const thinking = { type: 'thinking_delta', thinking: thought }
  const signature = { type: 'signature_delta', signature: `Signed: ${thought}` }
  return [
    { type: 'message_start', message: start },
    ...(thought ? block(0, { type: 'thinking', thinking: '' }, [thinking, signature]) : []),
    ...block(1, { type: 'text', text: '' }, written),
    ...calls.flatMap(({ id, name, args }, index) =>
      block(index + 2, { type: 'tool_use', id, name, input: {} }, [
        { type: 'input_json_delta', partial_json: args },
      ]),
    ),
    {
      type: 'message_delta',
      delta: { stop_reason: calls.length > 0 ? 'tool_use' : 'end_turn' },
      usage: { output_tokens: output },
    },
    { type: 'message_stop' },
  ]
}

const FORMS: Record<CustomModelProtocol, (said: Said) => object[]> = {
  'openai-completions': completions,
  'openai-responses': responses,
  'anthropic-messages': messages,
}

let callCount = 0

/** The events in which a protocol tells an answer. */
export function eventsOf(api: CustomModelProtocol, reply: ServiceReply): object[] {
  const { thought = '', text = '', call, calls = call ? [call] : [], usage = [1000, 50] } = reply
  return FORMS[api]({
    thought,
    pieces: text.match(/\S+\s*|\s+/g) ?? [],
    calls: calls.map(({ name, args }) => ({
      id: `call-${++callCount}`,
      name,
      args: typeof args === 'string' ? args : JSON.stringify(args),
    })),
    usage,
  })
}
