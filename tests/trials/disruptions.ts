import { execFileSync } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import { browserProcess, killWithBrowser } from '../support/killWithBrowser'
import type { Program } from '../support/launchProgram'
import type { createKillableServices } from './killableServices'

type Services = Awaited<ReturnType<typeof createKillableServices>>

function runtimeProcess({ processId }: Program): number | undefined {
  const children = execFileSync('ps', ['-o', 'pid=,args=', '--ppid', String(processId)], {
    encoding: 'utf8',
  })
  const line = children
    .split('\n')
    .find((one) => /node/.test(one) && !/--type=|--user-data/.test(one))
  return line ? Number.parseInt(line, 10) : undefined
}

const ASLEEP_MS = 5_000

/** The program with all that it has started, and what that has. */
function familyOf({ processId }: Program): number[] {
  const all = execFileSync('ps', ['-e', '-o', 'pid=,ppid='], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map((line) => line.trim().split(/\s+/).map(Number))
  const family = [processId]
  for (const parent of family)
    family.push(...all.filter(([, ppid]) => ppid === parent).map(([pid]) => pid!))
  return family
}

/** What may happen while a message is on its way. True when the program has to be started again. */
export const disruptions: Record<
  string,
  (program: Program, services: Services) => Promise<boolean>
> = {
  nothing: async () => false,
  async reload({ page }) {
    await page.reload()
    return false
  },
  async close(program) {
    await program.quit()
    return true
  },
  async 'program killed'(program) {
    process.kill(program.processId, 'SIGKILL')
    await program.exited
    return true
  },
  async 'program and browser killed'(program) {
    await killWithBrowser(program)
    return true
  },
  async 'browser killed'(program) {
    process.kill(await browserProcess(program), 'SIGKILL')
    await program.exited
    return true
  },
  async 'runtime killed'(program) {
    const id = runtimeProcess(program)
    if (id) process.kill(id, 'SIGKILL')
    return false
  },
  /** The clock goes on, and all timers are late. */
  async asleep(program) {
    const family = familyOf(program)
    function tell(signal: string): void {
      for (const id of family)
        try {
          process.kill(id, signal)
        } catch {
          // The browser ends processes of its own at any time.
        }
    }
    tell('SIGSTOP')
    await wait(ASLEEP_MS)
    tell('SIGCONT')
    return false
  },
  async 'services killed'(_program, services) {
    await services.kill()
    await services.start()
    return false
  },
}
