import { spawn } from 'node:child_process'
import os from 'node:os'

/** Keeps every core busy until the function that it answers is called. */
export function keepBusy(): () => void {
  const burners = os
    .cpus()
    .map(() => spawn(process.execPath, ['-e', 'for (;;) {}'], { stdio: 'ignore' }))
  const stop = () => burners.forEach((burner) => burner.kill('SIGKILL'))
  process.on('exit', stop)
  return stop
}
