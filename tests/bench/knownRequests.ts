/*
 * Plays a scripted afternoon of talk through the agent runtime and a local model service, then
 * works out how much of each request was known from earlier ones. The service has to run before
 * the runtime, which learns its address from the environment. Only the recorded request bodies are
 * needed for the sums, so everything else is stopped and removed first.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { connectRuntime } from '../../runtime/testing/runtimeClient'
import { startRuntimeChild } from '../../runtime/testing/startRuntimeChild'
import { playAfternoon } from '../support/afternoon'
import { keptShares, knownShares } from '../support/knownShare'
import { startModelService } from '../support/modelService'
import { median, row } from './statistics'

/** How much of what a model is told its service knows already, which makes it quick and cheap. */
export async function benchKnownRequests(): Promise<void> {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'bench-known-'))
  const service = await startModelService()
  service.contextWindow = 128_000
  const env = { AGENT_MODEL_URL: service.baseURL, AGENT_MODEL_KEY: service.key, AGENT_MODEL: 'm' }
  const home = path.join(folder, 'home')
  const { child, address } = await startRuntimeChild(path.resolve('zuv-runtime'), home, { env })
  const client = await connectRuntime(address)
  const session = await client.create(folder)
  await playAfternoon(service, async (text) => (await session.say(text)).kind)
  child.kill()
  // The runtime's home lies in the folder removed below, so its exit is awaited first.
  await once(child, 'exit')
  service.close()
  rmSync(folder, { recursive: true })
  const bodies = service.asked.map(({ body }) => body)
  const known = knownShares(bodies)
  const few = known.filter((share) => share < 0.8).length
  // Rounding down keeps 99.9 % from being shown as 100 %.
  const inPercent = (share: number) => `${Math.floor(share * 100)} %`
  row(
    'Of a request its model service knows',
    `${inPercent(median(known))}, less than 80 % of ${few} in ${known.length}`,
    'at least 80 %',
  )
  // The smallest share counts, so a single request that is not repeated in full shows in the row.
  row('Of each request the next one repeats', inPercent(Math.min(...keptShares(bodies))), '100 %')
}
