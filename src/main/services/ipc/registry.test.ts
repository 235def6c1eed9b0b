import { expect, it, vi } from 'vitest'
import { unwrapIpcResult } from '../../../shared/ipcError'
import { startInFreshHome } from '../../../shell/fakeHome'

const { fake } = await startInFreshHome()
const { registerServices } = await import('./registry')
const { runDisposers } = await import('./disposers')

const failing = async () => {
  throw Object.assign(new Error('not yet'), { name: 'BusyError', code: 'NOT_READY' })
}

it('lets a failure keep its name and code only where the bridge unwraps it', async () => {
  registerServices({
    sandbox: { prompt: failing, prewarmLocalRuntime: failing },
    skill: { listInstalled: failing },
  })
  const reply = await fake.invoke('sandbox:prompt')
  expect(() => unwrapIpcResult(reply)).toThrow(
    expect.objectContaining({ name: 'BusyError', message: 'not yet', code: 'NOT_READY' }),
  )
  for (const channel of ['sandbox:prewarmLocalRuntime', 'skill:listInstalled'])
    await expect(fake.invoke(channel)).rejects.toThrow(
      `Error invoking remote method '${channel}': BusyError: not yet`,
    )
})

it('runs what a service puts away in order, and once', async () => {
  const order: string[] = []
  const dispose = (name: string) => async () => {
    await Promise.resolve()
    order.push(name)
  }
  registerServices({ task: { dispose: dispose('task') }, plan: { dispose: dispose('plan') } })
  await Promise.all([runDisposers(), runDisposers()])
  expect(order).toEqual(['task', 'plan'])
  await expect(fake.invoke('task:dispose')).rejects.toThrow('No handler')
})

it('logs the first failure of each kind, and how many were left out before the next', async () => {
  const { createIpcErrorLogger } = await import('./ipcErrorLog')
  const lines: string[] = []
  const clock = vi.fn(() => 0)
  const log = createIpcErrorLogger({
    warn: (line) => lines.push(`warn ${line}`),
    error: (line) => lines.push(`error ${line}`),
    now: clock,
  })
  const busy = Object.assign(new Error('busy'), { code: 'SANDBOX_BUSY' })
  for (let count = 0; count < 5; count++) log('sandbox:prompt', busy)
  log('sandbox:prompt', Object.assign(new Error('gone'), { code: 'NOT_FOUND' }))
  log('sandbox:initSession', Object.assign(new Error('numeric'), { code: -32603 }))
  clock.mockReturnValue(60_000)
  log('sandbox:prompt', busy)
  expect(lines).toEqual([
    'error [ipc] sandbox:prompt failed code=SANDBOX_BUSY msg=busy',
    'warn [ipc] sandbox:prompt failed code=NOT_FOUND msg=gone',
    'warn [ipc] sandbox:initSession failed code=NONE msg=numeric',
    'error [ipc] sandbox:prompt failed code=SANDBOX_BUSY msg=busy suppressed=4',
  ])
})
