/*
 * Checks how initSession chooses between restoring and starting anew, and what it asks of its
 * dependencies on the way. createDeps builds a full set of dependencies around one fixed
 * conversation; its inputs are the stored place, or an error on reading it, and the excluded scene
 * skills. Each test varies the shared params and looks at the result or at the calls made. The
 * helpers in between are not mocked, so probing, skill choice and binding are covered too.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import type { ExpertBinding } from '../../../../shared/hostServices'
import type { SandboxConversation, SessionFeatureList } from '../backend/types'
import { initSession } from './initSession'
import type { InitSessionParams, OrchestratorDeps } from './types'

// Waiting resolves at once, so pauses between binding attempts take no time and can be read back
// as calls.
vi.mock('node:timers/promises', () => ({ setTimeout: vi.fn(async () => {}) }))

/**
 * The first skill has the same slug and name and the second has no name, so the result must drop a
 * duplicate and a gap.
 */
const conversation: SandboxConversation = {
  id: 'rt',
  link: 'http://agent/acp',
  token: 't',
  sandbox_id: 'sbx',
  session_id: 'fresh',
  e2b_data_endpoint: '',
  installed_skills: [{ skill_slug: 'draw', skill_name: 'draw' }, { skill_slug: 'write' }],
}

function createDeps(features: SessionFeatureList['features'] | Error, removed: string[] = []) {
  return {
    provider: 'cloud',
    getSession: vi.fn(async () => {
      // An Error in place of the features makes the read of the stored place fail.
      if (features instanceof Error) throw features
      return { features }
    }),
    setSession: vi.fn(async () => {}),
    getConversation: vi.fn(async () => conversation),
    connect: vi.fn(async () => {}),
    restore: vi.fn(async () => {}),
    setModel: vi.fn(async () => {}),
    disconnect: vi.fn(async () => {}),
    runOneShotPrompt: vi.fn(async () => ({})),
    listSandboxDir: vi.fn(async () => []),
    getAuthToken: async () => 'user',
    getAuthEnterpriseId: async () => '7',
    reportBusiness: vi.fn(),
    messageWarning: vi.fn(),
    listSceneSkillCloudInjectionPlan: () => ({ sceneSlugs: ['a', 'b'], excludedSlugs: removed }),
  } satisfies OrchestratorDeps
}

/**
 * The skill choice goes by conversationScene, while scene decides how the stored place is looked
 * up.
 */
const params: InitSessionParams = {
  sessionKey: 'task',
  featureType: 'chat',
  scene: 'chat',
  conversationScene: 'Corvale',
  systemPrompt: '',
  expertList: [],
  selectedModel: '',
  taskType: 'cloud',
}
/**
 * These ids differ from 'sbx' and 'fresh' above, so an assertion shows which source a value came
 * from.
 */
const known = { feature_type: 'chat', sandbox_id: 'old', session_id: 'past' }

test('a task with a session gets it back, in its sandbox and without new skills', async () => {
  const deps = createDeps([known], ['a'])
  const result = await initSession({ ...params, skipHistoryReplay: true }, deps)
  // The session id comes from the store, the sandbox id from the backend's answer.
  expect(result).toMatchObject({ shouldRestore: true, sessionId: 'past', sandboxId: 'sbx' })
  expect(result.installedSkillSlugs).toEqual(['draw', 'write'])
  const asked = expect.objectContaining({ sandbox_id: 'old', force_new_session: false })
  expect(deps.getConversation).toHaveBeenCalledWith(asked)
  // Skill a is excluded, so a new sandbox would be sent ['b']. A known sandbox skips that choice
  // and the key is absent.
  expect(deps.getConversation.mock.calls.flat()[0]).not.toHaveProperty('skills')
  expect(deps.restore).toHaveBeenCalledWith(
    expect.objectContaining({ sessionId: 'past', link: 'http://agent/acp', runtimeId: 'rt' }),
    { skipHistoryReplay: true },
  )
  expect(deps.setSession).not.toHaveBeenCalled()
})

test('a task that starts anew stays in its sandbox and is bound to the new session', async () => {
  const deps = createDeps([known])
  expect(await initSession({ ...params, forceNew: true }, deps)).toMatchObject({
    shouldRestore: false,
    sessionId: 'fresh',
  })
  // The chat scene reads the store even with forceNew and drops only the session id.
  const asked = expect.objectContaining({ sandbox_id: 'old', force_new_session: true })
  expect(deps.getConversation).toHaveBeenCalledWith(asked)
  const bound = { topic_id: 'task', session_id: 'fresh', sandbox_id: 'sbx', runtime_mode: 'cloud' }
  expect(deps.setSession).toHaveBeenCalledWith(expect.objectContaining(bound))
})

test('a canvas that starts anew asks for a new sandbox without looking for the old one', async () => {
  const deps = createDeps([known])
  await initSession({ ...params, scene: 'canvas', forceNew: true }, deps)
  // Outside chat, forceNew makes probeCoordinate return before it reads the store.
  expect(deps.getSession).not.toHaveBeenCalled()
  expect(deps.getConversation).toHaveBeenCalledWith(expect.objectContaining({ sandbox_id: '' }))
})

/**
 * The doubled and the empty slug must both vanish: expert('x') has to come out as one 'x'.
 */
const expert = (slug: string) => ({ skill_slugs: [slug, slug, ''] })
const plugin: ExpertBinding = { binding_type: 'plugin', plugins: [{ plugin_slug: 'p' }, {}] }
test.each<[string, ExpertBinding[], string[], string[] | undefined]>([
  ['nothing removed', [], [], undefined],
  ['one preset skill removed', [], ['a'], ['b']],
  ['all preset skills removed', [], ['a', 'b'], ['__corvale_scene_noop__']],
  ['experts with skills', [expert('x'), expert('y')], ['a'], ['x', 'y']],
  ['an expert with a plug-in', [plugin], [], undefined],
])('a new sandbox with %s gets its skills', async (_, expertList, removed, slugs) => {
  // No stored features means no known sandbox, so the skill choice runs.
  const deps = createDeps([], removed)
  await initSession({ ...params, expertList }, deps)
  const [asked] = deps.getConversation.mock.calls.flat() as Array<Record<string, unknown>>
  expect(asked!.skills).toEqual(slugs?.map((skill_slug) => ({ skill_slug })))
  // The comparison is by reference, so only the row that holds this very plugin object expects
  // plug-ins. Its second entry has no slug and must disappear.
  expect(asked!.plugins).toEqual(expertList.includes(plugin) ? [{ plugin_slug: 'p' }] : undefined)
})

test('when the stored place can not be read, nothing is written over it and the user is told', async () => {
  const deps = createDeps(new Error('backend away'))
  expect(await initSession(params, deps)).toMatchObject({ sessionId: 'fresh' })
  expect(deps.setSession).not.toHaveBeenCalled()
  expect(deps.messageWarning).toHaveBeenCalledOnce()
})

test('a session that can not be bound stays usable after three attempts', async () => {
  const deps = createDeps([])
  deps.setSession.mockRejectedValue(new Error('away'))
  // The model choice fails as well, which shows that neither failure stops the session from being
  // returned.
  deps.setModel.mockRejectedValue(new Error('no such model'))
  const result = await initSession({ ...params, selectedModel: 'm' }, deps)
  expect(result).toMatchObject({ sessionId: 'fresh' })
  expect(deps.setSession).toHaveBeenCalledTimes(3)
  // Three attempts have two pauses between them and none after the last. The mock is shared by the
  // file and not cleared here, so an earlier test that waited would add to this list.
  expect(vi.mocked(wait).mock.calls).toEqual([[1_000], [2_000]])
  expect(deps.messageWarning).toHaveBeenCalledOnce()
})
