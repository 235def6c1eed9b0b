import type { Page } from 'puppeteer-core'

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Processor time in microseconds, so that other programs don't count. */
  tdur?: number
  /** What the thread is called, in the event that names it. */
  args: { name?: string }
}

/** Cheap to trace: what the developer tools record would double a long answer's work. */
const CATEGORY = 'toplevel'
const TASK = 'ThreadControllerImpl::RunTask'

/** How long the page's tasks took while something happened in it: all of them, and the longest, in ms. */
export async function pageTasks(page: Page, act: () => Promise<unknown>) {
  await page.tracing.start({ categories: [CATEGORY] })
  await act()
  const trace = new TextDecoder().decode(await page.tracing.stop())
  const { traceEvents } = JSON.parse(trace) as { traceEvents: TraceEvent[] }
  const threads: Record<string, number[]> = {}
  for (const { name, pid, tid, args } of traceEvents)
    if (name === 'thread_name' && args.name === 'CrRendererMain') threads[`${pid} ${tid}`] = []
  for (const { name, pid, tid, tdur = 0 } of traceEvents)
    if (name === TASK) threads[`${pid} ${tid}`]?.push(tdur / 1000)
  const workOf = (times: number[]) => times.reduce((sum, time) => sum + time, 0)
  // Frames of other origins have threads of their own, but none that is as busy.
  const times = Object.values(threads).toSorted((a, b) => workOf(b) - workOf(a))[0]!
  return { work: workOf(times), longest: Math.max(...times) }
}
