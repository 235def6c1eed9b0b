/*
 * Measures the agent runtime as a process of its own: its start, the time to the first piece and
 * to the end of an answer, its memory over ten turns, and how fast it brings back a long past. All
 * starts share one home folder, so each child has to exit before the next one begins. The last
 * part relies on this, as a second runtime restores the session that the first one has filled.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { connectRuntime } from '../../runtime/testing/runtimeClient'
import { startRuntimeChild } from '../../runtime/testing/startRuntimeChild'
import { median, row } from './statistics'

const PIECES = 10_000
const TURNS = 500

/**
 * ps gives the resident memory in kilobytes, and the equals sign after rss leaves out the heading,
 * so the output is a bare number.
 */
const megabytesOf = (processId: number) =>
  Number(execFileSync('ps', ['-o', 'rss=', '-p', String(processId)]).toString()) / 1024

async function timed<T>(work: () => Promise<T>): Promise<[ms: number, result: T]> {
  const started = performance.now()
  const result = await work()
  return [performance.now() - started, result]
}

const inMs = (samples: number[]) => `${Math.round(median(samples))} ms`

/** The agent runtime of this machine, without the program around it. */
export async function benchLocalRuntime(): Promise<void> {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'bench-runtime-'))
  const start = () => startRuntimeChild(path.resolve('zuv-runtime'), path.join(folder, 'home'))
  const starts: number[] = []
  for (let run = 0; run < 5; run++) {
    const [ms, { child }] = await timed(start)
    starts.push(ms)
    child.kill()
    await once(child, 'exit')
  }
  row('Start of the local runtime', inMs(starts), '')

  const { child, address } = await start()
  const client = await connectRuntime(address)
  const session = await client.create(folder)
  const [firsts, answers, memory]: number[][] = [[], [], []]
  for (let turn = 0; turn < 10; turn++) {
    // Items of earlier turns stay in the session. The search starts behind them, or it would find
    // an old piece at once.
    const before = session.items.length
    const started = performance.now()
    // The turn is not awaited yet, because its first piece has to be noticed while it still runs.
    const turnEnd = session.say(`/play text:${PIECES}x20`)
    const isPiece = (item: { type: string }) => item.type === 'assistant-stream'
    await client.until(() => session.items.slice(before).find(isPiece))
    firsts!.push(performance.now() - started)
    await turnEnd
    answers!.push(performance.now() - started)
    memory!.push(megabytesOf(child.pid!))
  }
  row('Local prompt to first piece', inMs(firsts!), '')
  row('Local answer in 10,000 pieces', inMs(answers!), '')
  // Index 4 is the fifth turn. What the runtime takes up in its first four turns is thus not
  // mistaken for steady growth.
  const [fifth, tenth] = [memory![4]!, memory!.at(-1)!].map((size) => `${size.toFixed(0)} MB`)
  row("The runtime's memory, fifth and tenth turn", `${fifth}, ${tenth}`, 'flat')

  const long = await client.create(folder)
  for (let turn = 0; turn < TURNS; turn++) await long.say('/play text:20x50')
  child.kill()
  await once(child, 'exit')
  const next = await start()
  const again = await connectRuntime(next.address)
  // The clock stops at the first restored item. This client has not seen the session before, so
  // the item has to come from the new runtime.
  const [ms] = await timed(() => {
    const { items } = again.follow(long.sessionId)
    return again.until(() => items[0])
  })
  row('A local past of 500 turns, restored', inMs([ms]), '')
  next.child.kill()
  await once(next.child, 'exit')
  rmSync(folder, { recursive: true })
}
