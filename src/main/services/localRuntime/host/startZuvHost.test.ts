import { existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resolveZuvHostPidFile } from './hostPid'
import { startZuvHost } from './startZuvHost'
import type { ZuvHostHandle, ZuvHostOptions } from './startZuvHost'

// The pauses between starts take no time.
vi.mock('node:timers/promises', async (load) => ({
  ...(await load<object>()),
  setTimeout: vi.fn(async () => {}),
}))

const SAY_ADDRESS = "console.log('starting'); console.log('zuv web: http://127.0.0.1:7/?token=t')"
const STAY = 'setInterval(() => {}, 1000)'

let home: string
let host: ZuvHostHandle | undefined
beforeEach(() => {
  home = mkdtempSync(path.join(os.tmpdir(), 'host-'))
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.mocked(wait).mockClear()
})
afterEach(() => host?.stop())

function start(script: string, options: Partial<ZuvHostOptions> = {}): ZuvHostHandle {
  const entry = path.join(home, 'bin.cjs')
  writeFileSync(entry, script)
  host = startZuvHost({
    entry,
    nodeBinary: process.execPath,
    deployPatch: 'patch.yml',
    permissionMode: 'workspace-write',
    home,
    agentsHome: path.join(home, 'agents'),
    ...options,
  })
  return host
}

test('a runtime tells its address, and is gone after a stop', async () => {
  const tell = 'console.error(process.env.ZUV_HOME, process.argv.slice(2).join(" "))'
  const onStderr = vi.fn()
  const { startup, stop, isRunning } = start(`${tell}; ${SAY_ADDRESS}; ${STAY}`, { onStderr })
  expect(await startup).toMatchObject({ origin: 'http://127.0.0.1:7', token: 't' })
  const { pid } = JSON.parse(readFileSync(resolveZuvHostPidFile(home), 'utf8'))
  const args = '--profile web --patch patch.yml --no-open --host 127.0.0.1 --port 0'
  await vi.waitFor(() => expect(onStderr).toHaveBeenCalledWith(`${home} ${args}`))
  await stop()
  expect(isRunning()).toBe(false)
  expect(() => process.kill(pid, 0)).toThrow()
  expect(existsSync(resolveZuvHostPidFile(home))).toBe(false)
})

test('one that dies is started again, and whoever asks meanwhile waits for it', async () => {
  const script = `
    const file = process.env.ZUV_HOME + '/ran'
    const isFirst = !require('fs').existsSync(file)
    require('fs').writeFileSync(file, '')
    ${SAY_ADDRESS}
    setTimeout(() => isFirst && process.exit(3), 50)
    ${STAY}`
  const onRestarted = vi.fn()
  let next: Promise<unknown> | undefined
  const onCrash = vi.fn(() => void (next = host!.startup))
  await start(script, { onCrash, onRestarted }).startup
  await vi.waitFor(() => expect(onRestarted).toHaveBeenCalledOnce())
  expect(onCrash.mock.calls).toMatchObject([[{ code: 3 }]])
  expect(await next).toMatchObject({ token: 't' })
})

test('after five failures in a row there is a pause, which names the reason without its secrets', async () => {
  const onGiveUp = vi.fn()
  const failing = "console.error('no disk, token=secret'); process.exit(1)"
  const { startup } = start(failing, { onGiveUp })
  await expect(startup).rejects.toThrow('zuv host 异常退出 code=1')
  await vi.waitFor(() => expect(onGiveUp).toHaveBeenCalledOnce())
  const reason = 'no disk, token=***'
  expect(onGiveUp).toHaveBeenCalledWith({ attempts: 5, reason, retryAfterMs: 60_000 })
  expect(
    vi
      .mocked(wait)
      .mock.calls.map(([ms]) => ms)
      .filter((ms) => ms! >= 1000),
  ).toEqual([1000, 2000, 4000, 8000])
  await expect(start(failing).startup).rejects.toThrow(/已暂停自动重启（\d+s 后重试）.*no disk/)
})

test('a program that is not there fails the start alone', async () => {
  const onCrash = vi.fn()
  const { startup } = start('', { nodeBinary: path.join(home, 'none'), onCrash })
  await expect(startup).rejects.toThrow('zuv host 启动失败')
  expect(onCrash).not.toHaveBeenCalled()
})
