/*
 * Bundles two plug-ins, loads them into a runtime child through a patch file, and plays the
 * program that started it over the child's message channel. A local server stands in for the
 * search backend and accepts one token.
 */
import type { ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { afterAll, expect, test } from 'vitest'
import { buildRuntime, newFolder } from './testing/runtimeChild'

const runtime = await buildRuntime()

/** A deployment with both plug-ins, as the program writes it. */
const folder = newFolder('plugins')
const patch = path.join(folder, 'patch.yml')
const items = await Promise.all(
  ['credentials', 'webSearch'].map(async (name) => {
    const file = path.join(folder, `${name}.mjs`)
    await runtime.bundle(`runtime/plugins/${name}.ts`, file)
    // The bundle is named by file URL, and a JSON string is also a valid quoted YAML one. Each
    // text is a list entry, so joined they form one list.
    return `- insert:\n    - id: ${name}\n      name: ${JSON.stringify(pathToFileURL(file).href)}\n`
  }),
)
writeFileSync(patch, items.join(''))

const backend = createServer((request, response) => {
  // The body is the same either way; the status alone tells a wrong token.
  const isKnown = request.headers.authorization === 'user-token'
  response.writeHead(isKnown ? 200 : 401)
  response.end(JSON.stringify({ code: 0, data: { sources: [{ url: 'https://a.test' }] } }))
}).listen(0, '127.0.0.1')
await once(backend, 'listening')
afterAll(() => backend.close())
const apiUrl = `http://127.0.0.1:${(backend.address() as AddressInfo).port}`

/** Answers the program's part of the talk. */
function serve(child: ChildProcess, token: string) {
  const config = { apiUrl, token }
  // Answers requests for a configuration and ignores other messages, so the token arrives only
  // when a search asks for it.
  child.on('message', ({ type }: { type: string }) => {
    if (type === 'corvale:search-config:request')
      child.send({ type: 'corvale:search-config', id: 's', config })
  })
}

test('the web is searched in the name of whoever is signed in when it is needed', async () => {
  const { child, session } = await runtime.open({ patch })
  serve(child, 'user-token')
  await session.say('/play search:posters')
  expect(session.streamed()).toBe('https://a.test\nhttps://a.test')
})

test('keys come over the channel, are acknowledged, and stay out of commands', async () => {
  // The same secret also sits in the runtime's own environment, where a command could otherwise
  // inherit it.
  const env = { MY_KEY: 'sk-from-vault' }
  const { child, client, session } = await runtime.open({ patch, env })
  const told: unknown[] = []
  // Listens before the keys are sent, so the acknowledgement can't be missed.
  child.on('message', (message) => told.push(message))
  const values = { CORVALE_MODEL_MINE_API_KEY: 'sk-from-vault' }
  child.send({ type: 'corvale:credentials', id: 'c', values })
  const answer = { type: 'corvale:credentials:ack', id: 'c', ok: true }
  await expect.poll(() => told).toContainEqual(answer)
  // Not awaited yet: the command waits for the approval given on the next line.
  const turn = session.say('/play command:echo:[$MY_KEY]')
  await client.answer('allowed-once')
  await turn
  // Empty brackets show that the variable expanded to nothing in the command's shell.
  expect(session.streamed()).toBe('[]\n')
})
