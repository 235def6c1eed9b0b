/*
 * A long conversation is played against a practice model service, on the local runtime with three
 * protocols and then on a cloud agent. The service records each request in asked, and
 * expectGoodAfternoon judges the whole from these records: all turns ended well, the early wish is
 * still known, and most of each request repeats what was sent before. The one service object is
 * shared, so its limits and records are set anew before each run.
 */
import { afterAll, expect, test } from 'vitest'
import type { StrictService } from '../../agent/testing/strictServices'
import { buildRuntime } from '../../runtime/testing/runtimeChild'
import { connect, createAgentUser } from '../../services/testing/agentClient'
import { startWorkplace } from '../../services/testing/workplace'
import type { CustomModelProtocol } from '../../src/shared/customModels'
import { playAfternoon, TURNS, WISH } from '../support/afternoon'
import { keptShares, knownShares, tokensOf } from '../support/knownShare'
import { ANSWER_TOKENS, startModelService } from '../support/modelService'
import type { ModelService } from '../support/modelService'

const service = await startModelService()
afterAll(service.close)
const runtime = await buildRuntime()

function expectGoodAfternoon({ asked }: ModelService, ends: string[]): void {
  expect(ends).toEqual(Array.from({ length: TURNS }, () => 'end_turn'))
  // The wish must be in the very last request, so it has to survive whatever shortening took place
  // on the way.
  expect(JSON.stringify(asked.at(-1)!.body)).toContain(WISH)
  const bodies = asked.map(({ body }) => body)
  const shares = knownShares(bodies)
  // The few that are not follow a shortening, or hold much that is new.
  expect(shares.filter((share) => share < 0.8).length).toBeLessThan(shares.length * 0.2)
  const shortened = keptShares(bodies).filter((share) => share < 1)
  // A share below 1 means that something sent before was dropped or rewritten. Of 100 requests,
  // fewer than 15 may do so.
  expect(shortened.length).toBeLessThan(shares.length * 0.15)
}

// The columns are the protocol, the size that the service enforces, the size that the program is
// told, and a service whose strictness is imitated. The first row leaves the told size out, so the
// program has to manage without knowing the limit of 32,000.
test.each<[CustomModelProtocol, number, number?, StrictService?]>([
  ['openai-completions', 32_000, undefined, 'deepseek'],
  ['anthropic-messages', 64_000, 64_000],
  ['openai-responses', 128_000, 128_000],
])('a local task works on by %s with a model of %s tokens', async (...given) => {
  const [api, size, contextWindow, strictAs] = given
  const { client, session } = await runtime.open()
  const entry = { id: `m-${size}`, contextWindow, maxTokens: 4096 }
  const value = { baseURL: service.baseURL, api, apiKeyEnv: 'KEY', models: [entry] }
  // The settings hold just the name KEY; the key itself is stored separately below. Both come
  // before the model is selected.
  const ops = [{ op: 'set' as const, path: ['providers', 'mine'], value }]
  await client.call('settings/mutate', { ns: 'llm-pi-ai', ops })
  await client.call('credentials/set', { ref: 'KEY', value: service.key })
  const { sessionId } = session
  await client.call('session/selectModel', {
    request: { sessionId, provider: 'mine', model: entry.id },
  })
  // Changed in place, because the running service works with this very object. An undefined
  // strictAs also clears what an earlier row had set.
  Object.assign(service, { contextWindow: size, strictAs, asked: [] })
  const ends = await playAfternoon(service, async (text) => {
    const { kind, failure } = await session.say(text)
    // A failure is put among the ends as text, so the comparison with end_turn shows what went
    // wrong.
    return failure ? JSON.stringify(failure) : kind
  })
  expectGoodAfternoon(service, ends)
  // The retries prove that the conversation really met trouble and recovered, at least three
  // times.
  expect(session.events('llm/retry').length).toBeGreaterThan(2)
})

test('a cloud task works on, and shows a call once its model begins to write it', async () => {
  // Set before the workplace is started, so that the agent it runs is pointed at the practice
  // service.
  process.env.AGENT_MODEL_URL = service.baseURL
  process.env.AGENT_MODEL_KEY = service.key
  process.env.AGENT_MODEL = 'unheard-of'
  const user = await createAgentUser(await startWorkplace())
  const agent = await connect(await user.converse())
  await agent.load()
  Object.assign(service, { contextWindow: 64_000, asked: [] })
  const ends = await playAfternoon(service, async (text) => {
    const { stopReason, message } = (await agent.prompt(text)) as Record<string, string>
    return stopReason ?? message!
  })
  expectGoodAfternoon(service, ends)
  // The usage shown last is the size of the last request plus the fixed size of its answer.
  expect(agent.updates('usage_update').at(-1)!.update).toMatchObject({
    used: tokensOf(service.asked.at(-1)!.body) + ANSWER_TOKENS,
    size: 64_000,
  })
  // The call is announced as pending first. Its later updates are picked by id, and must be
  // exactly one in progress and one completed.
  const [call] = agent.updates('tool_call')
  expect(call!.update).toMatchObject({ title: 'write', status: 'pending' })
  const { toolCallId } = call!.update
  const later = agent
    .updates('tool_call_update')
    .filter(({ update }) => update.toolCallId === toolCallId)
  expect(later.map(({ update }) => update.status)).toEqual(['in_progress', 'completed'])
})
