/*
 * Runs a real local server that sends the first part of a reply and then stalls, to show that the
 * limit set by `allowSilentReplies` governs the global `fetch`.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, it, onTestFinished } from 'vitest'
import { allowSilentReplies } from './silentReplies'

it('sets how long a reply may be silent', async () => {
  let isPatient = false
  const server = createServer(async (_, response) => {
    response.writeHead(200).write('first ')
    if (!isPatient) return
    // The pause of 2.5 seconds outlasts the earlier limit of 500 ms, so the whole text arrives
    // only once that limit is lifted.
    await wait(2_500)
    response.end('last')
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  onTestFinished(() => void server.close())
  const { port } = server.address() as AddressInfo
  const read = async () => (await fetch(`http://127.0.0.1:${port}`)).text()
  allowSilentReplies(500)
  await expect(read()).rejects.toThrow('terminated')
  allowSilentReplies()
  isPatient = true
  expect(await read()).toBe('first last')
})
