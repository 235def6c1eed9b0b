/*
 * Sends scripted `/play` messages through real conversations and compares what they tell with
 * fixed lines. `startConversations` is awaited once at the top of the module, before the tests are
 * registered, and each test opens a conversation of its own, so turns do not mix between them.
 */
import { expect, test, vi } from 'vitest'
import { reopen, startConversations } from '../support/conversation'

const { open } = await startConversations()

test.each<[string, string[], string[]]>([
  ['plan', ['plan: completed completed completed'], []],
  [
    'tools',
    [
      'edit completed',
      'edit completed',
      'read completed',
      'other completed',
      'delete completed',
      'think completed',
      'execute completed',
      'fetch failed',
    ],
    [],
  ],
  ['widget', ['widget svg completed'], []],
  ['widget:html', ['widget html completed'], ['create widgets/问卷结果']],
  ['artifact', ['edit completed'], ['create practice/poster']],
  ['unfinished', ['text: 这一轮没有结尾'], []],
])('"%s" becomes %j, with the files %j', async (play, blocks, files) => {
  const chat = open()
  await chat.send(`/play ${play}`)
  await chat.waitForArtifactsReady()
  expect(chat.told()).toEqual([[`/play ${play} (completed)`, ...blocks]])
  const { artifacts } = chat.turns[0]!
  // Cuts each path at its first hyphen or dot: `practice/poster-2.html` would be compared as
  // `practice/poster`. Extensions and whatever follows a hyphen therefore can not fail a row.
  const found = artifacts.map(
    ({ operation, path }) => `${operation} ${path.replace(/[-.].*$/, '')}`,
  )
  expect(found).toEqual(files)
})

test('what is said after the end joins the answer, which then ends again, also in the past', async () => {
  const chat = open()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await chat.send('/play late')
  const told = [['/play late (completed)', 'text: 结束之前结束之后']]
  // Polled, since `send` may resolve before the late text has arrived. Both halves must stand in
  // one text block.
  await vi.waitFor(() => expect(chat.told()).toEqual(told))
  const again = await reopen(open, chat)
  await vi.waitFor(() => expect(again.told()).toEqual(told))
})

test('how full the context is stands beside the turns', async () => {
  const chat = open()
  await chat.send('/play usage')
  expect(chat.usage.value).toMatchObject({ used: 12_000, size: 200_000 })
})
