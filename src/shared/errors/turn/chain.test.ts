import { afterEach, expect, test, vi } from 'vitest'
import { createTurnErrorChain } from './chain'
import type { ModelTrouble } from '../modelTrouble'
import type { CloudModel, TurnErrorContext } from './types'

const model = (id: string, maxAllowedSize?: number): CloudModel => ({
  id,
  label: id.toUpperCase(),
  maxAllowedSize,
})
let models: CloudModel[] = []

/** Texts by the last part of their key, with the values that they are filled with. */
const t = (key: string, values: object = {}) =>
  [key.split('.').at(-1), ...Object.values(values)].join(' ')
const chain = createTurnErrorChain({ t, cloudModels: () => ({ models, selectedId: 'own' }) })
const decide = (context: TurnErrorContext) => {
  const found = chain.resolveTurnError(context)
  return found && [found.handler.name, found.descriptor.code, found.descriptor.message]
}

afterEach(() => {
  models = []
  vi.unstubAllGlobals()
})

const withTool = { hasSubstantialContent: true, hasVisibleContent: true }
const thrown = (message: string, fields: object = {}) => ({
  error: Object.assign(new Error(message), fields),
})
const quota = '402 {"message":"no money","message_zh":"额度已耗尽；请充值"}'
const limited = '429003 每分钟 Token 数超过阈值 120000'

test.each<[string, TurnErrorContext, string[] | undefined]>([
  [
    'a busy host, even after content',
    { ...withTool, lastErrorMessage: 'x SANDBOX_BUSY: fetch failed' },
    ['sandboxBusy', 'SANDBOX_BUSY', 'limitReached'],
  ],
  [
    'a full disk among general words',
    { text: 'internal error: EROFS' },
    ['readonlyFs', 'sandbox_readonly_fs', 'sandboxReadonly'],
  ],
  [
    'the local service, not the network',
    thrown('RPC session/new 请求失败：fetch failed'),
    ['localService', 'local_service_error', '本地服务异常，请稍后重试或重启客户端'],
  ],
  [
    'a full disk in the middle of a local answer',
    { ...withTool, provider: 'local', stopReason: 'error', lastErrorMessage: 'ENOSPC: no space' },
    ['ownDisk', 'disk_error', 'diskFull'],
  ],
  [
    "a folder of the user's own that can't be written, not a sandbox",
    { provider: 'local', stopReason: 'error', lastErrorMessage: 'EROFS: read-only file system' },
    ['ownDisk', 'disk_error', 'diskReadonly'],
  ],
  [
    'a new folder where nothing can be written',
    { provider: 'local', ...thrown("ENOENT: no such file or directory, mkdir '/a/b'") },
    ['ownDisk', 'disk_error', 'diskReadonly'],
  ],
  [
    'a network failure among sandbox words',
    thrown('ENOTFOUND internal error'),
    ['network', 'network_error', 'dns'],
  ],
  [
    'a network failure after finished work',
    { ...withTool, stopReason: 'end_turn', lastErrorMessage: 'fetch failed' },
    undefined,
  ],
  [
    'a token limit after content',
    { ...withTool, stopReason: 'error', lastErrorMessage: limited },
    ['tpmLimit', '429003', 'tpmLimited 120000tpmLimitedAfterContent'],
  ],
  [
    'a token limit that the turn survived',
    { ...withTool, stopReason: 'end_turn', lastErrorMessage: limited },
    undefined,
  ],
  [
    'a used-up quota written as an answer',
    { text: quota, stopReason: 'end_turn' },
    ['quotaExhausted', '402', 'quotaInsufficient 额度已耗尽'],
  ],
  [
    'a model that takes no images',
    thrown('Model "Some-1" does not support image input'),
    [
      'modelImageUnsupported',
      'MODEL_DOES_NOT_SUPPORT_IMAGES',
      'modelImageUnsupportedWithModel Some-1',
    ],
  ],
  [
    'a provider that is away',
    { text: '503 The model provider is temporarily unavailable' },
    ['rawErrorText', '503', 'modelUnavailable'],
  ],
  [
    'a gone session',
    thrown('session not bound', { code: '-32603' }),
    ['sandbox', '-32603', 'sessionExpired'],
  ],
  [
    'a slow sandbox',
    thrown('Initialize timed out after 1500ms'),
    ['sandbox', 'timeout', 'connectTimeout 2'],
  ],
  [
    'an unknown gateway failure',
    thrown('odd', { code: '502' }),
    ['sandbox', '500', 'odd\nunknownAppend'],
  ],
  [
    "the agent's own refusal",
    { stopReason: 'refusal', text: 'I would rather not' },
    ['refusalPassthrough', 'refusal', 'I would rather not'],
  ],
  [
    'an end with a reason in a record',
    { ...withTool, stopReason: 'error', lastErrorMessage: '500 {"message_zh":"模型已下线。"}' },
    ['turnEndErrorDetail', 'error', 'turnAborted 模型已下线'],
  ],
  [
    'an end without a reason',
    { stopReason: 'error', lastErrorMessage: '运行时错误' },
    ['generic', 'error', 'abnormalEnd error'],
  ],
  ['a limit of calls after an answer', { ...withTool, stopReason: 'max_turn_requests' }, undefined],
  ['a user who stopped an empty turn', { stopReason: 'cancelled' }, undefined],
])('%s', (_, context, decision) => expect(decide(context)).toEqual(decision))

test.each([
  ['402 {"error":{"message":"insufficient balance"}}', 'quotaExhausted'],
  ['400 input length too long (trace 1)', 'contextLength'],
  ["Error: EROFS: read-only file system, open '/workspace/a.md'", 'readonlyFs'],
  ['ACP connect failed: Initialize timed out after 10000ms', 'sandbox'],
  ['TypeError: fetch failed', 'network'],
  ['read ECONNRESET', 'network'],
  ['connect ECONNREFUSED 10.0.0.1:80', 'network'],
  ['[model] Connection error.', 'network'],
  ['429 您的请求触发频率限制，将在 10:30 重置', 'rateLimit'],
  ['ECONNRESET 表示连接被对方重置，通常重试即可。', undefined],
  ['ECONNRESET：对方重置了连接，重试即可。', undefined],
  ['fetch failed means that the request found no way.', undefined],
  ['EROFS means that the file system is read-only.', undefined],
  ['Internal error codes are listed in the manual.', undefined],
  ['429 表示请求太多，触发了限流。', undefined],
  ['429 错误就是请求太频繁被限流了，等一分钟再试。', undefined],
  ['429 is the status code of a rate limit.', undefined],
  ['余额不足时，银行会退回这笔款项。', undefined],
  ['The internal error came from a read-only file system, so I wrote to /tmp.', undefined],
  [`fetch failed: ${'the request found no way. '.repeat(30)}`, undefined],
])('of a finished answer, only the raw text of a failure is one: %s', (text, handler) => {
  const answer = { text, hasVisibleContent: true }
  expect(decide({ ...answer, stopReason: 'end_turn' })?.[0]).toBe(handler)
  expect(decide({ ...answer, stopReason: 'cancelled' })?.[0]).toBe(handler)
})

test('a failure that the session reported counts whatever the answer says', () => {
  const answer = { stopReason: 'end_turn', hasVisibleContent: true, text: 'All is well.' }
  expect(decide({ ...answer, lastErrorMessage: 'fetch failed' })?.[0]).toBe('network')
})

const refused = (trouble: string | undefined, provider: 'local' | 'cloud' = 'local') =>
  chain.resolveTurnError({
    ...withTool,
    provider,
    stopReason: 'error',
    lastErrorMessage: '429 per minute: connect ECONNREFUSED 127.0.0.1:1234, key sk-1',
    trouble: trouble as ModelTrouble,
  })!

test.each<[string | undefined, 'local' | 'cloud', string, string[]]>([
  ['wrong_key', 'local', 'modelKeyRefused', ['retry', 'model_settings']],
  ['wrong_key', 'cloud', 'modelUnavailable', ['retry']],
  ['unreachable', 'local', 'modelUnreachable', ['retry', 'model_settings']],
  ['content_refused', 'cloud', 'contentReviewSuffix', []],
  ['too_long', 'local', 'contextTooLongLocal', []],
  ['unclear', 'local', 'modelRefused', ['retry', 'model_settings']],
  ['of a newer agent', 'local', 'turnAborted', ['retry']],
])('%s from a %s agent is shown as %s, whatever the words', (trouble, provider, text, ways) => {
  const { handler, descriptor } = refused(trouble, provider)
  const { message, action, actions = action ? [action] : [] } = descriptor
  expect(message).toMatch(new RegExp(`^${text}`))
  expect(actions.map(({ type }) => type)).toEqual(ways)
  // What was done before stays.
  expect(handler.strategy).toBe('append-if-empty')
})

test('the words of a service stand behind its refusal, but for those that repeat a key', () => {
  for (const trouble of ['unclear', 'too_long'])
    expect(refused(trouble).descriptor.detail).toMatch(/^429 per minute/)
  expect(JSON.stringify(refused('wrong_key'))).not.toContain('sk-1')
})

test('an offline page blames the network only when there is a failure', () => {
  vi.stubGlobal('navigator', { onLine: false })
  expect(decide(thrown('anything'))).toEqual(['network', 'network_error', 'offline'])
  for (const stopReason of ['end_turn', 'cancelled'])
    expect(decide({ stopReason, text: 'Good morning', hasVisibleContent: true })).toBeUndefined()
})

test('too long a conversation is sent to the best model that takes more', () => {
  const tooLong = thrown('400 input length too long (trace)')
  const action = () => chain.resolveTurnError(tooLong)?.descriptor.action
  models = [model('own', 128), model('glm-4.6', 200), model('deepseek-chat', 200)]
  expect(action()).toMatchObject({ type: 'switch_model', modelId: 'deepseek-chat' })
  models.push(model('deepseek-v4-pro', 200), model('other', undefined))
  expect(action()).toMatchObject({ modelId: 'deepseek-v4-pro', modelName: 'DEEPSEEK-V4-PRO' })
  expect(decide({ ...tooLong, provider: 'local' })?.[2]).toBe('contextTooLongLocal')
  models = [model('own', 200), model('glm-4.6', 200)]
  expect(action()).toBeUndefined()
})

test('a text that only repeats the shown error is known to the handler of its action', () => {
  const owns = (type: 'retry' | 'rebuild_sandbox' | 'switch_model', text: string) =>
    chain.findHandlerByAction(type)?.ownsText?.(text)
  expect(owns('retry', 'RPC session/new 请求失败：x')).toBe(true)
  expect(owns('retry', 'fetch failed')).toBe(false)
  expect(owns('rebuild_sandbox', 'EROFS')).toBe(true)
  expect(owns('switch_model', '400 input length too long')).toBe(true)
  expect(chain.findHandlerByAction('back')).toBeUndefined()
})
