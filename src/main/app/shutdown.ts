import { getShell } from '../../shell'
import { runDisposers } from '../services/ipc/disposers'
import { flushNow, shutdownYarrinReporter } from '../services/report'

let isQuitting = false

const ignoringFailure = (work: Promise<unknown>) => work.catch(() => {})

async function finish(): Promise<void> {
  await ignoringFailure(flushNow())
  shutdownYarrinReporter()
  await ignoringFailure(runDisposers())
  getShell().app.quit()
}

/** The first request to quit is held back until all is put away; the next one goes through. */
export function installShutdown(): void {
  const { app } = getShell()
  app.on('before-quit', () => {
    if (isQuitting) return true
    isQuitting = true
    void finish()
    return false
  })
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const)
    process.on(signal, () => void ignoringFailure(runDisposers()).then(() => app.exit(0)))
}
