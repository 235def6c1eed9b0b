/*
 * Sends three files to the agent by picking, pasting and dropping, once for each language. Each
 * run has a workplace and program of its own, since the language is given in the environment at
 * launch.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useChat } from '../support/chat'
import { useComposer } from '../support/composer'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'

const PICTURE =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test.each([
  ['zh_CN.UTF-8', '新建任务'],
  ['en_US.UTF-8', 'New task'],
])('files that are picked, pasted and dropped reach the agent (%s)', async (LANG, newTask) => {
  const place = await createWorkplace()
  const program = await launchProgram(place, { env: { LANG } })
  const fileOf = (name: string, content: string | Buffer) => {
    const file = path.join(place.home, name)
    writeFileSync(file, content)
    return file
  }
  try {
    const { page } = program
    await page.setViewport({ width: 1400, height: 2000 })
    await enterApplication(page, place)
    // Makes sure that the language took hold, or both runs would test the same thing.
    expect(await page.$eval('nav button', (button) => button.textContent)).toContain(newTask)
    const composer = await useComposer(page)
    await composer.pick(fileOf('picked.png', Buffer.from(PICTURE, 'base64')))
    await composer.paste({ pictures: ['pasted.png'] })
    await composer.drop(fileOf('dropped.txt', 'three ideas'))
    const names = ['picked.png', 'pasted.png', 'dropped.txt']
    // Each file has to be in the composer before the message is sent, or it would not go along.
    for (const name of names) await expect.poll(composer.content).toContain(`[${name}]`)
    const chat = useChat(() => page)
    await chat.say('What did I send?')
    await page.waitForSelector('.message-actions')
    for (const name of names) expect((await chat.turns()).join(' ')).toContain(name)
    const isLoaded = (images: Element[]) =>
      images.filter((image) => (image as HTMLImageElement).naturalWidth > 0).length
    // An image that failed to load has a naturalWidth of 0. The text file gives no picture, so
    // more than one means both.
    await expect.poll(() => page.$$eval('[data-turn-id] img', isLoaded)).toBeGreaterThan(1)
  } finally {
    // Also runs after a failed expectation. The program ends before the place it works in is
    // disposed of.
    await program.kill()
    await place.dispose()
  }
})
