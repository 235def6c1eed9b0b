/*
 * Drives the chat page with prompts whose text scripts the reply, once with five slow tasks side
 * by side and once across a killed program. What the user sees is read from the page itself, so a
 * refusal counts when its words appear there.
 */
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()

const said = () => inUse.program.page.$eval('body', (body) => body.textContent)

test('five tasks are answered while a sixth is read, and nothing more can be sent', async () => {
  await chat.say('/play text:2x4 first')
  await chat.shows(/0.*1/)
  for (const task of [1, 2, 3, 4, 5]) {
    await chat.newTask()
    // The number makes each prompt distinct: task 3 sends slow:60003, which openTask looks up
    // further down.
    await chat.say(`/play slow:6000${task}`)
    await chat.shows(/slow.*\.{3}/)
  }
  await chat.openTask('/play text:2x4 first')
  await chat.shows(/0.*1/)
  await chat.say('/play text:1')
  await expect.poll(said).toContain('最多同时进行 5 个对话')
  expect(await chat.turns()).toHaveLength(1)
  await chat.openTask('/play slow:60003')
  const length = async () => (await chat.turns())[0]!.length
  const before = await length()
  await expect.poll(length).toBeGreaterThan(before)
  // So that the next one has room.
  await chat.stop()
})

test('a program that is killed in the middle of an answer shows all of it at the next start', async () => {
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('/play text:2')
  await chat.shows(/text:2.*0.*1/)
  await chat.say('/play text:1x3 slow:3000')
  await chat.shows(/text:2/, /slow:3000.*\.{3}/)
  // The dots still show that the answer is running, so its beginning has to survive the kill.
  await inUse.program.kill()
  await start()
  await chat.openTask('/play text:2')
  await chat.shows(/text:2/, /slow:3000.*0 .*\.{3}/)
})
