import { spawn } from 'node:child_process'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { buildHost } from '../support/buildHost'
import { jsonLines } from '../support/jsonLines'
import { median, quantile, row } from './statistics'
import { removeFolder } from '../support/removeFolder'

const FIXTURE = path.resolve(import.meta.dirname, '../shell/fixture')

async function measure(title: string, isBusy: boolean): Promise<void> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-bench-'))
  const program = path.join(folder, 'host.mjs')
  await buildHost(path.join(import.meta.dirname, 'pushHost.ts'), program)
  const child = spawn(process.execPath, [program, '--headless', `--user-data-dir=${folder}/data`], {
    env: {
      ...process.env,
      HOME: folder,
      FIXTURE_ROOT: FIXTURE,
      QUENLOFT_HARNESS: '1',
      ...(isBusy && { BUSY_FOLDER: path.join(folder, 'busy') }),
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = new Promise((resolve) => child.on('exit', resolve))
  const delays = (await jsonLines(child)('delays')) as number[]
  await ended
  await removeFolder(folder)
  const [half, most] = [median(delays), quantile(delays, 0.99)]
  row(
    `${title}, median and 99 %`,
    `${half.toFixed(2)} ms, ${most.toFixed(2)} ms`,
    'median at most 5 ms',
  )
}

/** From the host's call to the page's listener, also while the host works. */
export async function benchPush(): Promise<void> {
  await measure('A push reaches the listener', false)
  await measure('The same while a skill of 50 MB is installed', true)
}
