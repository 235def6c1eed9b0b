import type { RenderTask } from 'pdfjs-dist'

/** Far more than any honest page has; each is some thousand strokes, or 15 ms of drawing. */
const MAX_STEPS = 1_000
const MAX_MS = 60_000

/** Waits until a page is painted. A few bytes may unpack to strokes without end, of which the caller is told. */
export async function endWithin(task: RenderTask, onEndless: () => void): Promise<void> {
  let steps = 0
  task.onContinue = (next: () => void) => {
    if (++steps > MAX_STEPS) onEndless()
    else next()
  }
  const limit = setTimeout(onEndless, MAX_MS)
  await task.promise.finally(() => clearTimeout(limit))
}
