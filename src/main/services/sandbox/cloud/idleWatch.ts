interface IdleWatch {
  /** Silence has a reason, and is given as much time again. */
  isExcused(): boolean
  onIdle(): void
}

/** Strikes when nothing has come for so long; every touch starts over. 0 waits for ever. */
export function watchIdle(limitMs: number, { isExcused, onIdle }: IdleWatch) {
  let timer: NodeJS.Timeout | undefined
  function touch(): void {
    clearTimeout(timer)
    if (limitMs > 0) timer = setTimeout(() => (isExcused() ? touch() : onIdle()), limitMs)
  }
  touch()
  return { touch, stop: () => clearTimeout(timer) }
}
