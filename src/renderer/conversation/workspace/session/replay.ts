import type { SessionNotification } from '../../../../shared/session'
import { wait } from '../../../../shared/wait'

/** Leaves the page time for its user, and for a frame on the screen. */
const STEP_MS = 12

/** Folds a long past in steps; whoever can't wait for it has the rest folded at once. */
export function createReplay(fold: (frame: SessionNotification) => void) {
  let frames: SessionNotification[] = []
  let next = 0
  let settle: (() => void) | undefined

  const isOver = () => settle === undefined

  function step(deadline = Infinity): void {
    while (next < frames.length) {
      fold(frames[next++]!)
      if (performance.now() >= deadline) return
    }
    const done = settle
    settle = undefined
    done?.()
  }

  return {
    /** Resolves when all is folded and `onEnd` has run, or when it was given up. */
    async run(past: SessionNotification[], onEnd: () => void): Promise<void> {
      frames = past
      next = 0
      settle = onEnd
      while (!isOver()) {
        // Timers of a page that nobody sees may take a second each.
        step(document.hidden ? Infinity : performance.now() + STEP_MS)
        if (!isOver()) await wait()
      }
    },
    finish: () => step(),
    giveUp(): void {
      settle = undefined
      frames = []
    },
  }
}
