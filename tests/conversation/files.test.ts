/*
 * Runs scripted conversations and checks which files each turn ends up with as its artifacts.
 * Files come into being through the script, through direct writes or after a lost connection, and
 * some are deleted on the disk behind the agent's back. Artifacts are settled apart from the
 * answer, so a test waits for them after the turn is over and before it compares. Several tests
 * open the same task again, to see that the files still belong to the right turns.
 */
import { readdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { letTimeFly, reopen, startConversations } from '../support/conversation'
import {
  getImageLoadCache,
  imageCacheKey,
  setImageLoadCache,
} from '../../src/renderer/markdown/images/imageLoadCache'

const { open, workplace } = await startConversations()

/** Where the services keep a file of the one sandbox that has it. */
function sandboxFile(name: string): string {
  const files = readdirSync(workplace.dataDir, { recursive: true, encoding: 'utf8' })
  // If no file fits, path.join throws on the undefined name. A caller can therefore retry this
  // function until the file exists.
  return path.join(
    workplace.dataDir,
    files.find((file) => file.endsWith(name))!,
  )
}

const paths = (chat: ReturnType<typeof open>) =>
  chat.turns.at(-1)!.artifacts.map(({ path }) => path)

test('a file that a script wrote belongs to the turn that named it', async () => {
  const chat = open()
  const answered = chat.send('/play tools slow:60000')
  // The text block marks the slow part of the play. The files below are then written while the
  // turn is still running.
  await vi.waitFor(() => expect(chat.turns[0]!.blocks.at(-1)?.type).toBe('text'))
  for (const name of ['notes.md', 'of-another-task.md'])
    await window.api.sandbox.writeFile(`/workspace/script/${name}`, 'text', chat.taskId)
  await letTimeFly(answered)
  await chat.waitForArtifactsReady()
  // Both files were written during the turn, but only notes.md is one that the turn named. Time of
  // writing alone is not enough.
  expect(paths(chat)).toEqual(['script/notes.md'])
})

test('no message waits for a listing, and what commands made is found once it comes', async () => {
  workplace.faults().set({ listingMs: 2_000 })
  const chat = open()
  await chat.send('/play script:first.md')
  await chat.send('/play script:second.md')
  // Both turns are over before the listing, delayed by two seconds, has come, so nothing is known
  // of their files yet.
  expect(chat.turns.map(({ areFilesKnown }) => areFilesKnown)).toEqual([undefined, undefined])
  const found = () => chat.turns.map(({ artifacts }) => artifacts.map(({ path }) => path))
  // One late listing may show both files at once, and still each has to go to the turn whose
  // command made it.
  await vi.waitFor(() => expect(found()).toEqual([['first.md'], ['second.md']]))
})

test('a picture that the agent may write again is no longer taken from memory', async () => {
  const chat = open()
  const key = imageCacheKey('/workspace/practice/poster.svg', true, chat.taskId)
  // Puts an entry in the cache under the path that the play writes, as if the picture had been
  // shown before.
  setImageLoadCache(key, 'old')
  await chat.send('/play artifact')
  expect(getImageLoadCache(key)).toBeUndefined()
})

test('a file that is gone leaves its turn once the next one is over', async () => {
  const chat = open()
  await chat.send('/play artifact')
  await chat.waitForArtifactsReady()
  expect(paths(chat)).toEqual(['practice/poster.svg'])
  // Deleted on the disk, so no agent reports it. The next turn is what makes the first one lose
  // the file.
  rmSync(sandboxFile('practice/poster.svg'))
  await chat.send('/play text:1')
  await chat.waitForArtifactsReady()
  expect(chat.turns[0]!.artifacts).toEqual([])
})

test("a task that is opened anew takes no other task's file for one of its own that is gone", async () => {
  const [chat, other] = [open(), open()]
  await chat.send('create a/plan.md with one')
  await chat.waitForArtifactsReady()
  expect(paths(chat)).toEqual(['a/plan.md'])
  rmSync(sandboxFile('a/plan.md'))
  await chat.send('/play text:1')
  await chat.waitForArtifactsReady()
  // Another task now has a file with the same base name, plan.md, in a different folder. A search
  // by name across tasks would take it for the missing one.
  await other.send('create b/plan.md with two')
  const again = await reopen(open, chat)
  await again.waitForArtifactsReady()
  expect(again.turns.map(({ artifacts }) => artifacts)).toEqual([[], []])
})

test('what a command writes while the page is loaded anew still belongs to its turn', async () => {
  const chat = open()
  // The chat that sent this is replaced while the turn runs, so its outcome does not matter, and a
  // rejection must not go unhandled.
  void chat.send('/play tools slow:60000').catch(() => {})
  await vi.waitFor(() => expect(chat.turns[0]!.blocks.at(-1)?.type).toBe('text'))
  const again = await reopen(open, chat)
  // Written after the task was opened again and before the turn is aborted, so the reopened chat
  // has to connect the file with a turn it did not start.
  await window.api.sandbox.writeFile('/workspace/script/notes.md', 'text', chat.taskId)
  await again.abort()
  await again.waitForArtifactsReady()
  expect(paths(again)).toEqual(['script/notes.md'])
})

test('what an agent makes after its connection went belongs to its turn, though others follow', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const chat = open()
  const lost = chat.send('/play script:early.md slow:60000 artifact script:late.md').catch(() => {})
  await vi.waitFor(() => expect(chat.turns[0]!.blocks.at(-1)?.type).toBe('text'))
  // Cuts the connection during the slow part: early.md is written by then, the poster and late.md
  // are still to come.
  workplace.faults().set({ cutStreamAfter: 0 })
  await lost
  workplace.faults().reset()
  // sandboxFile throws until late.md is on the disk, so this waits for the agent to finish its
  // work without a listener.
  await letTimeFly(vi.waitFor(() => sandboxFile('late.md')))
  await chat.send('/play text:1')
  await chat.waitForArtifactsReady()
  const again = await reopen(open, chat)
  // The paths are sorted before they are compared, so this list is in alphabetical order. The
  // later turn, text:1, must stay empty.
  const made = ['early.md', 'late.md', 'practice/poster.svg']
  const found = () => again.turns.map(({ artifacts }) => artifacts.map(({ path }) => path).sort())
  await vi.waitFor(() => expect(found()).toEqual([made, []]))
})

test('a conversation and its files are kept for when the agent is away', async () => {
  const chat = open()
  await chat.send('/play artifact')
  // The cache is read directly below, so whatever is still to be written has to be written first.
  await chat.flushHistoryCache()
  const { loadHistory, readArtifactText, clearTaskCache } = window.api.chatCache
  expect((await loadHistory(chat.taskId))?.turns).toMatchObject([{ status: 'completed' }])
  expect(await readArtifactText(chat.taskId, 'practice/poster.svg')).toContain('<svg')
  await clearTaskCache(chat.taskId)
})
