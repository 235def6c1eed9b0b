const SIGN_OF_LIFE = /^: alive (\d+)/

/** Periods without a word after which two signs of life are surely missing. */
const SILENT_PERIODS = 3

/**
 * Notices a connection that died without closing, as after sleep or a change of network. Only a stream
 * that has promised signs of life is watched.
 */
export function createStreamLife(onLost: () => void) {
  let timer: NodeJS.Timeout | undefined
  let silentPeriods = 0
  return {
    heard: () => void (silentPeriods = 0),
    /** The sign says after how many milliseconds the next one follows. */
    readComment(line: string): void {
      const everyMs = Number(SIGN_OF_LIFE.exec(line)?.[1])
      if (!everyMs || timer) return
      timer = setInterval(() => {
        if (++silentPeriods === SILENT_PERIODS) onLost()
      }, everyMs)
    },
    stop: () => clearInterval(timer),
  }
}

export type StreamLife = ReturnType<typeof createStreamLife>
