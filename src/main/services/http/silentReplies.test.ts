import { setTimeout as wait } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { startReplyServer } from './replyServer'
import { allowSilentReplies } from './silentReplies'

it('sets how long a reply may be silent', async () => {
  let isPatient = false
  const { origin } = await startReplyServer(async (_, response) => {
    response.writeHead(200).write('first ')
    if (!isPatient) return
    await wait(2_500)
    response.end('last')
  })
  const read = async () => (await fetch(origin)).text()
  allowSilentReplies(500)
  await expect(read()).rejects.toThrow('terminated')
  allowSilentReplies()
  isPatient = true
  expect(await read()).toBe('first last')
})
