/** The limit is counted in so many looks: while the machine sleeps the clock goes on, but nothing comes. */
const LOOKS = 30

interface IdleWatch {
  /** Silence has a reason, and doesn't count. */
  isExcused(): boolean
  onIdle(): void
}

/** Strikes when nothing has come for so long; every touch starts over. 0 waits for ever. */
export function watchIdle(limitMs: number, { isExcused, onIdle }: IdleWatch) {
  let silentLooks = 0
  function look(): void {
    silentLooks = isExcused() ? 0 : silentLooks + 1
    if (silentLooks < LOOKS) return
    stop()
    onIdle()
  }
  const timer = limitMs > 0 ? setInterval(look, limitMs / LOOKS) : undefined
  const stop = () => clearInterval(timer)
  return { touch: () => void (silentLooks = 0), stop }
}
