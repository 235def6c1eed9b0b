import { mkdtempSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { buildRuntime } from './testing/runtimeChild'
import { connectRuntime } from './testing/runtimeClient'

const runtime = await buildRuntime()
const folder = (name: string) => mkdtempSync(path.join(os.tmpdir(), `${name}-`))

test('an answer streams, and is there again in another run', async () => {
  const home = folder('home')
  const first = await runtime.start(home)
  const client = await connectRuntime(first.address)
  const session = await client.create(folder('task'))
  expect(await session.say('/play thinking text:3x4')).toEqual({ kind: 'end_turn' })
  const text = '0 ··1 ··2 ··'
  expect(session.streamed()).toMatch(new RegExp(`${text}$`))
  first.child.kill('SIGKILL')

  const again = await connectRuntime((await runtime.start(home)).address)
  const past = again.follow(session.sessionId)
  const answer = await again.until(() => past.events('assistant/message')[0])
  expect(answer.data.message.content).toEqual([
    { type: 'reasoning', text: expect.stringContaining('先看看') },
    { type: 'text', text },
  ])
  expect(await past.say('/play text:1x1')).toEqual({ kind: 'end_turn' })
})
