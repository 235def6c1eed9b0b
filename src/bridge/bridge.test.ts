import { beforeEach, expect, it, vi } from 'vitest'
import type { BridgeApi } from '../shared/bridgeApi'
import type { BridgePort } from '../shared/bridgePort'
import { toIpcErrorEnvelope } from '../shared/ipcError'
import { installBridge } from './main'

type Listener = (...args: unknown[]) => void

let exposed: Record<string, unknown>
let invoked: unknown[][]
let listeners: Map<string, Set<Listener>>
let answer: (channel: string) => unknown

const port: BridgePort = {
  async invoke(...call) {
    invoked.push(call)
    return answer(call[0])
  },
  send: (...call) => void invoked.push(call),
  sendSync() {
    throw new Error('no host')
  },
  on(channel, listener) {
    const all = listeners.get(channel) ?? new Set()
    listeners.set(channel, all.add(listener))
    return () => void all.delete(listener)
  },
  pathForFile: () => '',
  expose: (name, value) => void (exposed[name] = value),
}

const push = (event: string, payload: unknown) =>
  listeners.get('push:event')?.forEach((listener) => listener({ event, payload }))

let api: BridgeApi
beforeEach(() => {
  exposed = {}
  invoked = []
  listeners = new Map()
  answer = () => undefined
  installBridge(port)
  api = exposed.api as BridgeApi
})

it('is one API under both names, with empty flags when the host does not answer', () => {
  expect(exposed.spindrel).toBe(api)
  expect(exposed.__crvDebugFlags).toEqual({})
})

it('calls each subscriber once, and goes on when one of them throws', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const heard: unknown[] = []
  const listener = (payload: unknown) => heard.push(payload)
  api.events.on('auth:login', () => {
    throw new Error('broken')
  })
  api.events.on('auth:login', listener)
  api.events.on('auth:login', listener)
  push('auth:login', 1)
  ;(exposed.spindrel as BridgeApi).events.off('auth:login', listener)
  push('auth:login', 2)
  expect(heard).toEqual([1])
})

it('calls a subscriber once that ends its subscription and begins it anew', () => {
  let calls = 0
  const again = () => {
    if (++calls > 2) throw new Error('endless')
    api.events.off('auth:login', again)
    api.events.on('auth:login', again)
  }
  api.events.on('auth:login', again)
  push('auth:login', null)
  expect(calls).toBe(1)
})

it('sends exactly what each method names', async () => {
  await Reflect.apply(api.readSkillMd, api, ['slug', 'more'])
  await Reflect.apply(api.skill.readSkillMd, api.skill, ['slug', 'more'])
  await api.cleanupTaskWorkspace('t1')
  await api.pickImportSkillSource()
  expect(invoked).toEqual([
    ['skill:readSkillMd', 'slug'],
    ['skill:readSkillMd', 'slug', 'more'],
    ['taskWorkspace:cleanup', { taskId: 't1' }],
    ['skill:pickImportSource', {}],
  ])
})

it('fails as the host did, or not at all where the page counts on an answer', async () => {
  const failure = Object.assign(new Error('busy'), { name: 'SandboxBusyError', code: 'BUSY' })
  answer = (channel) => {
    if (channel.startsWith('sandbox:')) return toIpcErrorEnvelope(failure)
    throw failure
  }
  await expect(api.sandbox.prompt('hi')).rejects.toMatchObject({
    name: 'SandboxBusyError',
    code: 'BUSY',
  })
  expect(await api.getAuthToken()).toBe('')
  expect(await api.getInspirationToken()).toBeNull()
  expect(await api.clearInspirationToken()).toBe(false)
  expect(api.writeLog('x')).toBeUndefined()
  await expect(api.getAppConfig()).rejects.toThrow('busy')
})
