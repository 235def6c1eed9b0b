import { expect, test } from 'vitest'
import { toFailure } from '../../failure/failure'
import { askInForm } from './askInForm'
import { withRequestForm } from './requestForm'

type Body = Record<string, any>

const calls = [{ id: 'c1' }]
/**
 * Holds something for each picky service below to refuse. The tool's own parameter called
 * cache_control has to outlive the removal of the mark with the same name.
 */
const body: Body = {
  max_tokens: 9000,
  reasoning_effort: 'medium',
  stream_options: {},
  tools: [{ input_schema: { properties: { cache_control: {} } } }],
  messages: [
    { role: 'user', content: [{ type: 'text', text: 'Hi', cache_control: {} }] },
    { tool_calls: calls, content: null, reasoning_content: 'Hm' },
    { tool_calls: calls },
  ],
}
const request = { method: 'POST', body: JSON.stringify(body) }

/** What a service is sent until it answers, or refuses for good. */
async function ask(name: string, refusalOf: (sent: Body) => string | false): Promise<Body[]> {
  const sent: Body[] = []
  const url = `https://${name}.test`
  await askInForm({ url, key: '', model: 'm' }, async (refused) => {
    const response = await withRequestForm(refused, async (_address, options) => {
      sent.push(JSON.parse(String(options?.body)))
      const refusal = refusalOf(sent.at(-1)!)
      return new Response(refusal || 'fine', { status: refusal ? 400 : 200 })
    })(url, request)
    // askInForm learns only from what is thrown, so a refusal has to leave as an error.
    if (!response.ok) throw toFailure({ statusCode: 400, responseBody: await response.text() })
  })
  return sent
}

const thoughtsIn = ({ messages }: Body): unknown[] =>
  messages.slice(1).map((message: Body) => message.reasoning_content)

/** What services refuse, with the words that they have for it. */
const SERVICES: Record<string, (sent: Body) => string | false> = {
  lenient: () => false,
  new: (sent) =>
    'max_tokens' in sent && "'max_tokens' is not supported. Use 'max_completion_tokens' instead",
  old: (sent) => 'stream_options' in sent && 'stream_options: extra fields not permitted',
  unmarked: (sent) =>
    JSON.stringify(sent.messages).includes('cache_control') &&
    'messages.0.content.0.text.cache_control: Extra inputs are not permitted',
  thoughtless: (sent) => 'reasoning_effort' in sent && "Unsupported parameter: 'reasoning_effort'",
  wordy: (sent) =>
    sent.messages[1].content === null && 'messages.1.content: Input should be a valid string',
  strict: (sent) => thoughtsIn(sent).some(Boolean) && "'reasoning_content' is unsupported",
}

// Only the given fields are compared, so {} passes for a message that doesn't matter to the row.
test.each([
  ['lenient', 1, body],
  ['new', 2, { max_completion_tokens: 9000 }],
  ['old', 2, { max_tokens: 9000 }],
  ['wordy', 2, { messages: [{}, { tool_calls: calls, content: '' }, {}] }],
  ['unmarked', 2, { tools: body.tools }],
  ['thoughtless', 2, { max_tokens: 9000 }],
  ['strict', 2, { messages: [{}, { tool_calls: calls }, { tool_calls: calls }] }],
])('a %s service takes the %ith form, and later at once', async (name, tries, form) => {
  const sent = await ask(name, SERVICES[name]!)
  expect(sent).toHaveLength(tries)
  expect(sent.at(-1)).toMatchObject(form)
  // The second time the accepted form has to be the first and only request.
  expect(await ask(name, SERVICES[name]!)).toEqual([sent.at(-1)])
})

test.each([
  ['No', 1],
  ["property 'reasoning_content' is unsupported", 2],
])('a service that always says "%s" is asked %i times', async (words, tries) => {
  let count = 0
  // The count shows which refusal came out: "No" asks for no other form and ends at 1, while the
  // other is tried without the field, refused for the same again, and ends at 2.
  await expect(ask('refusing', () => `${words} ${++count}`)).rejects.toThrow(`${words} ${tries}`)
})
