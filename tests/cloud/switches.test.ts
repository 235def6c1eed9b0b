/*
 * Makes the services fail in chosen ways and checks what the page's API answers, and which message
 * a conversation would show for it. A test sets a fault, makes the call that meets it, and often
 * calls once more to see that the session recovers. All tests share one program, so each works
 * with session keys of its own, and the faults are reset before each of them. Failures come back
 * as plain values instead of being thrown, so a test tells them from results by their fields.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Faults } from '../../services/faults'
import { createTurnErrorChain, resolveCaughtError } from '../../src/shared/errors/turn'
import type { TurnErrorDeps } from '../../src/shared/errors/turn'
import type { SessionNotification } from '../../src/shared/session'
import { chatSession } from '../support/chatSession'
import { useProgram } from '../support/useProgram'

const own = useProgram()
beforeEach(() => own.workplace.services.faults.reset())

type Outcome = Record<string, any>

/** Calls a method of the page's sandbox API; a failure becomes its code and text. */
const call = (method: string, ...args: unknown[]): Promise<Outcome> =>
  own.program.page.evaluate(
    async (name, given) => {
      const api = window.api.sandbox as unknown as Record<string, (...all: any[]) => Promise<any>>
      try {
        return await api[name]!(...given)
      } catch (error) {
        // An error that leaves evaluate by being thrown loses properties of its own such as the
        // code. Returned as a plain object, both fields reach the test.
        const { code, message } = error as Error & { code?: string }
        return { code, message }
      }
    },
    method,
    args,
  )

const init = (key: string) => call('initSession', chatSession(key))
const prompt = (key: string, text = '/play text:5') =>
  call('prompt', text, { sessionKey: key, slotScope: 'chat' })

/** What the conversation shows for a failure; texts of the catalogue by their keys. */
const texts: TurnErrorDeps = {
  // Hands back the key itself, so an expected chat.errors.sessionExpired means that the catalogue
  // was asked for that entry, whatever its wording.
  t: (key) => key,
  cloudModels: () => ({ models: [], selectedId: '' }),
}
const chain = createTurnErrorChain(texts)
const shown = (failure: Outcome) => resolveCaughtError(texts, chain, failure).message

/**
 * One failure for each fault: the first try uses it up and the second goes through.
 */
const times = 1
/**
 * Each row has a name, the fault and a part of the message to be shown. Code -32603 with "session
 * not bound" becomes a text of the catalogue, while -32050 is shown with its number and its own
 * message, without the space in front.
 */
const initFaults: Array<[string, Faults, string]> = [
  [
    'sandbox that does not start',
    { sessionError: { code: -32006, message: 'no sandbox', times } },
    '沙箱环境初始化失败，请重试（错误码：-32006）',
  ],
  [
    'session that is gone',
    { sessionError: { code: -32603, message: 'session not bound', times } },
    'chat.errors.sessionExpired',
  ],
  [
    'refusal of another kind',
    { sessionError: { code: -32050, message: ' too many ', times } },
    '沙箱服务返回错误（-32050）：too many',
  ],
  [
    'stream that is refused',
    { streamStatus: { status: 503, times } },
    '建立沙箱连接失败（ACP 连接被拒绝或已断开），请检查服务状态后重试',
  ],
  [
    'backend that fails',
    { status: { path: '/zobrin/quenloft/v1/cloud_agent/conversation', status: 500, times } },
    '请求失败（500）',
  ],
]
test.each(initFaults)('a %s is told, and the next try opens', async (name, fault, text) => {
  // The name of the row is also the session key, so no row opens the session of another.
  own.workplace.services.faults.set(fault)
  expect(shown(await init(name))).toContain(text)
  expect((await init(name)).sessionId).toMatch(/^ses-/)
  expect(await prompt(name)).toEqual({ stopReason: 'end_turn' })
})

const promptFaults: Array<[string, Faults, string]> = [
  ['unknown connection', { promptConnectionLost: 2 }, 'chat.errors.connectionClosed'],
  ['cut stream', { cutStreamAfter: 3 }, 'chat.errors.connectionClosed'],
  ['session that is gone', { promptNotFound: 1 }, 'chat.errors.sessionExpired'],
]
test.each(promptFaults)(
  'a prompt on a %s fails, and the next one runs',
  async (name, fault, text) => {
    const key = `prompt on ${name}`
    // The session opens before the fault is set, so it is the prompt that fails and not the
    // opening.
    await init(key)
    own.workplace.services.faults.set(fault)
    expect(shown(await prompt(key))).toBe(text)
    expect(await prompt(key)).toEqual({ stopReason: 'end_turn' })
  },
)

test('a history that is sent twice is replayed once', async () => {
  await init('twice')
  await prompt('twice', '/play text:3')
  // Once the session is removed, initSession below has to open it anew and replay its history.
  await call('removeSession', 'twice')
  own.workplace.services.faults.set({ repeatHistory: true })
  const kinds = await own.program.page.evaluate(async (params) => {
    const heard: string[] = []
    const listen = ({ update }: SessionNotification) => void heard.push(update.sessionUpdate)
    // Listening starts before the session opens, since the replay arrives while it does. The
    // listener is taken off again because later tests use the same page.
    window.api.events.on('sandbox:notification', listen)
    await window.api.sandbox.initSession(params)
    window.api.events.off('sandbox:notification', listen)
    return heard
  }, chatSession('twice'))
  // One entry of each kind: a history taken in twice would make this list longer.
  expect(kinds).toEqual([
    'user_message_chunk',
    'agent_message_chunk',
    '__spindrel_session_end_turn',
  ])
})

test('files wait out a failing gateway, and say when the sandbox has no address yet', async () => {
  await init('files')
  expect(await call('writeFile', '/workspace/a.txt', 'hello', 'files')).toEqual({ success: true })
  // A single 503 stands in the way of the next read. The caller still gets the content from one
  // call, so the retry happens beneath the API.
  own.workplace.services.faults.set({ fileStatus: { status: 503, times } })
  expect(await call('readFileContent', '/workspace/a.txt', 'files')).toBe('hello')

  // The fault is met while the session opens, so init has to run again before the read fails with
  // NOT_READY. Another init, with the fault used up, finds the address.
  own.workplace.services.faults.set({ noDataEndpoint: 1 })
  await init('files')
  expect(await call('readFileContent', '/workspace/a.txt', 'files')).toMatchObject({
    code: 'NOT_READY',
  })
  await init('files')
  expect(await call('readFileContent', '/workspace/a.txt', 'files')).toBe('hello')
})

test('five chats run at once, the sixth is refused until one of them ends', async () => {
  const keys = Array.from({ length: 6 }, (_, index) => `chat ${index}`)
  for (const key of keys) await init(key)
  // These turns do not end by themselves, so they are kept as promises; awaiting one here would
  // stop the test. Chats 0 to 4 take the five places, and chat 5 is the one refused.
  const running = keys.slice(0, 5).map((key) => prompt(key, '/play silence'))
  expect(await prompt(keys[5]!)).toMatchObject({ code: 'SANDBOX_BUSY' })
  await call('cancel', keys[0])
  // The cancelled turn has to be over before the sixth chat tries again, as its place is free only
  // then.
  expect(await running[0]).toEqual({ stopReason: 'cancelled' })
  expect(await prompt(keys[5]!)).toEqual({ stopReason: 'end_turn' })
  // Ends the other four, without which the last line would wait for them and they would go on
  // holding their places.
  for (const key of keys.slice(1, 5)) await call('cancel', key)
  expect(await Promise.all(running)).toHaveLength(5)
})
