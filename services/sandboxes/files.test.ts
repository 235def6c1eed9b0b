/*
 * Tests the file routes of a sandbox over HTTP against a running workplace. The workplace, a user
 * and one conversation are set up once when the module loads, and both tests use the sandbox and
 * token that came of it. Links are planted straight on disk in the sandbox's folder, then
 * approached through requests.
 */
import { existsSync, symlinkSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createAgentUser } from '../testing/agentClient'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const { sandbox_id, token, e2b_data_endpoint } = await (await createAgentUser(workplace)).converse()
const folder = path.join(workplace.dataDir, 'sandboxes', sandbox_id, 'files/workspace')

/**
 * The last parameter lets a test send a token other than the sandbox's own.
 */
const request = (call: string, init: RequestInit = {}, access = token) =>
  fetch(`${e2b_data_endpoint}/${call}`, {
    ...init,
    headers: { 'x-access-token': access, ...init.headers },
  })

function write(file: string, content: string) {
  const body = new FormData()
  body.append('file', new Blob([content]), 'file')
  // The path in the query decides where the content goes; the name in the form is only a filler.
  return request(`files?path=${encodeURIComponent(file)}&username=root`, { method: 'POST', body })
}

const list = (given: string) =>
  request('filesystem.Filesystem/ListDir', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ path: given, depth: 1 }),
  })

test('files are written, read in part and listed', async () => {
  expect((await write('/workspace/海报/a b.txt', 'hello')).ok).toBe(true)
  const file = `files?path=${encodeURIComponent('/workspace/海报/a b.txt')}`
  // Ranges count from 0 and include both ends, so 1-2 of 'hello' is 'el', two of five bytes.
  const part = await request(file, { headers: { range: 'bytes=1-2' } })
  expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([
    206,
    'el',
    'bytes 1-2/5',
  ])
  const { entries } = (await (await list('/workspace/海报')).json()) as { entries: object[] }
  expect(entries).toMatchObject([{ name: 'a b.txt', path: '/workspace/海报/a b.txt', size: '5' }])
  expect((await list('/workspace/none')).status).toBe(404)
  expect((await request(file, {}, 'another')).status).toBe(403)
})

test('nothing outside the sandbox is read or written, also not over a link', async () => {
  const secret = path.join(workplace.dataDir, 'secret.txt')
  const missing = path.join(workplace.dataDir, 'missing.txt')
  writeFileSync(secret, 'secret')
  symlinkSync(secret, path.join(folder, 'link.txt'))
  // The target doesn't exist, so a write that followed the link would create it outside the
  // sandbox.
  symlinkSync(missing, path.join(folder, 'dangling.txt'))
  symlinkSync(workplace.dataDir, path.join(folder, 'folder'))
  // A link to a file, a way through a linked folder, and a path that climbs: each is answered as
  // if nothing were there.
  for (const file of ['link.txt', 'folder/secret.txt', '../../../../../secret.txt'])
    expect((await request(`files?path=/workspace/${file}`)).status).toBe(404)
  // write encodes the path once more, so the server sees `%2e%2e` as literal characters and not as
  // two dots.
  for (const file of ['dangling.txt', 'folder/missing.txt', '%2e%2e/x'])
    await write(`/workspace/${file}`, 'out')
  // The replies to the writes aren't checked; what counts is that nothing appeared on disk.
  expect(existsSync(missing)).toBe(false)
  expect((await list('/workspace/folder')).status).toBe(404)
})
