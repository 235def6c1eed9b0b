/*
 * Checks with real processes when `launch` resolves and when it rejects.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { systemCommands } from './run'

const shell = (script: string) => systemCommands.launch('sh', ['-c', script])

afterEach(() => void vi.useRealTimers())

it('tells a tool that fails at once from one that works or goes on working', async () => {
  // Just the timeouts are faked; processes still run in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await expect(shell('exit 3')).rejects.toThrow('status 3')
  await expect(systemCommands.launch('no-such-tool', [])).rejects.toThrow('ENOENT')
  await shell('')
  const working = shell('sleep 3; exit 3')
  // Passes the waiting time while `sleep` still runs, so its later status 3 no longer matters.
  await vi.advanceTimersByTimeAsync(1_000)
  await working
})
