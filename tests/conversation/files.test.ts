import { expect, test, vi } from 'vitest'
import { letTimeFly, startConversations } from '../support/conversation'
import {
  getImageLoadCache,
  imageCacheKey,
  setImageLoadCache,
} from '../../src/renderer/markdown/images/imageLoadCache'
import { markReplayInProgress } from '../../src/renderer/tasks/offlineCacheState'

const { open } = await startConversations()

const paths = (chat: ReturnType<typeof open>) =>
  chat.turns.at(-1)!.artifacts.map(({ path }) => path)

test('a file that a script wrote belongs to the turn that named it', async () => {
  const chat = open()
  const answered = chat.send('/play tools slow:60000')
  await vi.waitFor(() => expect(chat.turns[0]!.blocks.at(-1)?.type).toBe('text'))
  for (const name of ['notes.md', 'of-another-task.md'])
    await window.api.sandbox.writeFile(`/workspace/script/${name}`, 'text', chat.taskId)
  await letTimeFly(answered)
  await chat.waitForArtifactsReady()
  expect(paths(chat)).toEqual(['script/notes.md'])
})

test('a picture that the agent may write again is no longer taken from memory', async () => {
  const chat = open()
  const key = imageCacheKey('/workspace/practice/poster.svg', true, chat.taskId)
  setImageLoadCache(key, 'old')
  await chat.send('/play artifact')
  expect(getImageLoadCache(key)).toBeUndefined()
})

test('files that are gone leave the turns, but not while nobody can tell', async () => {
  const chat = open()
  await chat.send('/play artifact')
  const isMissing = (path: string) => path === 'practice/poster.svg'
  markReplayInProgress(chat.taskId, true)
  expect(chat.syncArtifactsWithSandbox(isMissing)).toBe(0)
  markReplayInProgress(chat.taskId, false)
  const answered = chat.send('/play text:1')
  expect(chat.syncArtifactsWithSandbox(isMissing)).toBe(0)
  await answered
  expect(chat.syncArtifactsWithSandbox(isMissing)).toBe(1)
  expect(chat.turns[0]!.artifacts).toEqual([])
})

test('a conversation and its files are kept for when the agent is away', async () => {
  const chat = open()
  await chat.send('/play artifact')
  await chat.flushHistoryCache()
  const { loadHistory, readArtifactText, clearTaskCache } = window.api.chatCache
  expect((await loadHistory(chat.taskId))?.turns).toMatchObject([{ status: 'completed' }])
  expect(await readArtifactText(chat.taskId, 'practice/poster.svg')).toContain('<svg')
  await clearTaskCache(chat.taskId)
})
