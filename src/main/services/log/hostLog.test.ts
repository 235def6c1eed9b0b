/*
 * Runs the log against in-memory sinks and reads back the lines that each sink got. Sinks, hooks
 * and early calls are kept at module level and nothing undoes them, so every test loads the module
 * anew and decides for itself when to open the log. The cases cover the early queue, level
 * changes, hooks per sink and a sink that throws.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { LogSink } from './hostLog'

let log: typeof import('./hostLog')

beforeEach(async () => {
  // Without the reset the import would answer the cached module, still open and with the hooks of
  // the test before.
  vi.resetModules()
  log = await import('./hostLog')
})

function collector(threshold: LogSink['threshold']) {
  const lines: string[] = []
  return { lines, threshold, write: ({ data }) => void lines.push(data.join(' ')) } as LogSink & {
    lines: string[]
  }
}

it('writes what was said before it was opened, as far as the level admits it', () => {
  log.hostLog.info('[MCP]', 'loaded')
  log.hostLog.debug('[MCP]', 'details')
  const [file, console] = [collector('info'), collector('off')]
  log.openHostLog({ file, console })
  log.hostLog.warn('[Splash]', 'late')
  expect(file.lines).toEqual(['[MCP] loaded', '[Splash] late'])
  expect(console.lines).toEqual([])
})

it('follows a change of the level', () => {
  const [file, console] = [collector('info'), collector('off')]
  log.openHostLog({ file, console })
  log.hostLog.debug('before')
  log.setLogThreshold('file', 'debug')
  log.hostLog.debug('after')
  expect(file.lines).toEqual(['after'])
})

it('lets a hook change or drop a line for one sink alone, and later hooks see the outcome', () => {
  const [file, console] = [collector('info'), collector('info')]
  const seen: unknown[] = []
  log.addLogHook((call, sink) => {
    if (sink === 'console') return call
    return call.data[0] === 'noise' ? undefined : { ...call, data: ['noted', ...call.data] }
  })
  // Runs second, so for the file it sees the data with 'noted' in front and is not called for
  // 'noise', which the first hook dropped.
  log.addLogHook((call, sink) => {
    if (sink === 'file') seen.push(call.data.join(' '))
    return call
  })
  log.openHostLog({ file, console })
  log.hostLog.info('noise')
  log.hostLog.info('news')
  expect(file.lines).toEqual(['noted news'])
  expect(console.lines).toEqual(['noise', 'news'])
  expect(seen).toEqual(['noted news'])
})

it('never fails its caller', () => {
  const broken: LogSink = {
    threshold: 'info',
    // The file comes before the console in the loop, so the console gets its line only if this
    // error is caught for each sink separately.
    write: () => {
      throw new Error('disk full')
    },
  }
  const console = collector('info')
  log.openHostLog({ file: broken, console })
  log.hostLog.info('still here')
  expect(console.lines).toEqual(['still here'])
})
