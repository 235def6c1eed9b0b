/*
 * Runs the built services as a child process on a port chosen once, so each start answers at the
 * same origin and works on the same data folder. The first start is over when the caller gets the
 * object; after that, kill and start take turns. Lines printed by all runs gather in one array.
 */
import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { freePort } from '../support/freePort'

/** The services in a process of their own, which can be killed and started again at the same address. */
export async function createKillableServices(dataDir: string) {
  const port = await freePort()
  const said: string[] = []
  let child: ChildProcess | undefined

  async function start(): Promise<void> {
    const started = spawn(process.execPath, [path.resolve('dist/services.js')], {
      env: { ...process.env, SERVICES_PORT: String(port), SERVICES_DATA: dataDir },
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    child = started
    await new Promise<void>((resolve, reject) => {
      createInterface({ input: started.stdout }).on('line', (line) => {
        said.push(line)
        if (line.startsWith('services ready')) resolve()
      })
      // Once the ready line has resolved the promise, a later exit changes nothing here.
      started.on('exit', () => reject(new Error('The services ended')))
    })
  }

  async function kill(): Promise<void> {
    const killed = child!
    // Listening begins before the signal is sent, so the exit can't be missed.
    const gone = new Promise((resolve) => killed.on('exit', resolve))
    killed.kill('SIGKILL')
    await gone
  }

  await start()
  return { origin: `http://127.0.0.1:${port}`, said, start, kill }
}
