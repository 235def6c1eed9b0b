/*
 * Both tests make results by chat, quit the program, spoil something on disk, start the program
 * again and open the results from the task's panel. The first takes away the sandbox that made
 * them and expects copies marked as such beside a new result that has no mark. The second damages
 * the agent's log and expects a sound file to play all the same. Both read the state of the shared
 * `inUse`, so the program has to quit before its files are touched and start again before the page
 * is used.
 */
import { readdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { startServices } from '../../services/startServices'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
const page = () => inUse.program.page

const cards = () =>
  page().$$eval('.artifact-slot-panel__name', (names) => names.map((name) => name.textContent))
const open = (name: string) => page().locator(`.artifact-slot-panel ::-p-text(${name})`).click()
const preview = () => page().$eval('.task-space__preview', ({ textContent }) => textContent)

/** The agents' machines end with all that they have. */
async function recycleSandboxes(): Promise<void> {
  // The services close before the folder goes, and new ones start on the same port and data, so
  // that the address stays as it was. Without `force`, `rmSync` throws when there was no such
  // folder, so the test can't pass without a sandbox to lose.
  const { workplace } = inUse
  const dataDir = path.join(workplace.home, 'services')
  const port = Number(new URL(workplace.services.origin).port)
  await workplace.services.close()
  rmSync(path.join(dataDir, 'sandboxes'), { recursive: true })
  workplace.services = await startServices({
    port,
    dataDir,
    say: (line) => workplace.said.push(line),
  })
}

test('results of a task whose sandbox is gone stay, and open as copies that say so', async () => {
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('create notes.md with hello')
  await chat.shows(/notes\.md/)
  await chat.say('/play artifact')
  await expect.poll(cards).toEqual(['notes.md', 'poster.svg'])
  // Polled before the quit, because the poster has to lie on this machine by the time its sandbox
  // is gone.
  const kept = () => readdirSync(inUse.workplace.home, { recursive: true }).join()
  await expect.poll(kept).toMatch(/artifacts\/practice\/poster\.svg/)

  await inUse.program.quit()
  await recycleSandboxes()
  await start()
  await chat.openTask('create notes.md')
  // The agent has lost the conversation as well, and goes on without.
  await page().locator('.restore-banner button').click()
  await page().waitForSelector('.restore-banner', { hidden: true })
  await chat.say('create new.md with more')
  await expect.poll(cards).toEqual(['notes.md', 'poster.svg', 'new.md'])
  await open('notes.md')
  // The `s` flag lets the dot cross line breaks. The name, the mark of a copy and the content must
  // come in this order.
  await expect.poll(preview).toMatch(/notes\.md.*副本.*hello/s)
  await open('poster.svg')
  await page().waitForSelector('.task-space__preview-image:not([hidden])')
  await expect.poll(preview).toMatch(/poster\.svg.*副本/s)
  await open('new.md')
  // The lookahead refuses the mark anywhere after the name: "new.md more" matches, "new.md 副本
  // more" does not.
  await expect.poll(preview).toMatch(/new\.md(?!.*副本).*more/s)
})

/** A second of silence. */
function silence(): Buffer {
  // One channel of one byte per sample makes the rate the number of bytes in a second as well:
  // 8,000 bytes of sound, 8,036 as the size in the header and 8,044 for the whole file.
  const rate = 8_000
  const header = Buffer.alloc(44)
  header.write('RIFF')
  header.writeUInt32LE(36 + rate, 4)
  header.write('WAVEfmt ', 8)
  for (const [place, value] of [
    [16, 16],
    [24, rate],
    [28, rate],
    [40, rate],
  ] as const)
    header.writeUInt32LE(value, place)
  for (const [place, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    header.writeUInt16LE(value, place)
  header.write('data', 36)
  // Unsigned samples of eight bits rest at 128; zeros would be the lowest level.
  return Buffer.concat([header, Buffer.alloc(rate, 128)])
}

test('a large result of a task on this machine plays while its agent is away', async () => {
  await chat.newTask()
  await chat.say('/play command:truncate:-s:11M:song.wav')
  await page().locator('button ::-p-text(允许一次)').click()
  await expect.poll(cards).toEqual(['song.wav'])
  await inUse.program.quit()
  const { home } = inUse.workplace
  const files = readdirSync(home, { recursive: true, encoding: 'utf8' })
  const fileOf = (end: string) =>
    path.join(
      home,
      files.find((file) => file.endsWith(end))!,
    )
  // What `truncate` made is 11 MB of zeros, which no player can give a length, so real sound takes
  // its place.
  writeFileSync(fileOf('song.wav'), silence())
  writeFileSync(fileOf('.jsonl.zstd'), 'damaged')
  await start()
  await chat.openTask('truncate')
  await page().waitForSelector('.restore-banner ::-p-text(重试)')
  await open('song.wav')
  // The duration is NaN until the sound's header is read, and NaN is not above zero, so the wait
  // goes on.
  await page().waitForFunction(() => (document.querySelector('audio')?.duration ?? 0) > 0)
})
