import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { useComposer } from '../support/composer'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()

const click = (text: string) => inUse.program.page.locator(`button ::-p-text(${text})`).click()

/** Files of the tasks, by their names. */
function taskFiles(): string[] {
  const tasks = path.join(inUse.program.userData, 'tasks')
  const files = readdirSync(tasks, { recursive: true, withFileTypes: true })
  return files.filter((entry) => entry.isFile()).map(({ name }) => name)
}

test('a task writes files, runs what it may, and asks; later its past is there once', async () => {
  await chat.say('/play artifact')
  await chat.shows(/poster\.svg/)
  await expect.poll(taskFiles).toContain('poster.svg')
  await chat.say('/play command:touch:allowed.txt')
  await click('允许一次')
  await chat.shows(/poster/, /已允许/)
  await expect.poll(taskFiles).toContain('allowed.txt')
  await chat.say('/play command:touch:denied.txt')
  await click('拒绝')
  await chat.shows(/poster/, /已允许/, /refused/)
  expect(taskFiles()).not.toContain('denied.txt')
  await chat.say('/play question')
  await click('简约')
  await chat.shows(/poster/, /已允许/, /refused/, /收到/)
  await inUse.program.quit()

  await start()
  await chat.openTask('/play artifact')
  await chat.shows(/poster/, /allowed/, /refused/, /收到/)
})

test('a task that needs its user while they look at something else says so in the list', async () => {
  const { page } = inUse.program
  const isAsking = '.task__awaiting'
  await chat.newTask()
  await chat.say('/play command:true')
  await page.locator('.approval-block.is-waiting').wait()
  await chat.newTask()
  await page.waitForSelector(isAsking)
  await chat.openTask('/play command:true')
  await click('允许一次')
  await page.waitForSelector(isAsking, { hidden: true })
})

test('keys alone give a permission and answer a question', async () => {
  const { page } = inUse.program
  await chat.newTask()
  await chat.say('/play command:true')
  const allow = await page.waitForSelector('.approval-block.is-waiting button')
  await allow!.press('Enter')
  await page.waitForSelector('.app-prompt-input__textarea:focus')
  await chat.shows(/已允许/)
  await chat.say('/play question')
  await page.waitForSelector('.ask-user-panel:focus')
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter'] as const) await page.keyboard.press(key)
  await chat.shows(/已允许/, /收到：活泼/)
})

test('a command reads as what it runs, whatever turns its order', async () => {
  const { page } = inUse.program
  await chat.newTask()
  await chat.say('/play command:true:\u2067\u2066;:touch:X:#\u2069\u2066#:only:lists')
  const asked = await page.waitForSelector('.approval-block.is-waiting p')
  const text = await asked!.evaluate((element) => element.textContent)
  expect(text).toContain('true [U+2067][U+2066]; touch X #[U+2069][U+2066]# only lists')
  await click('拒绝')
  await page.waitForSelector('.approval-block.is-waiting', { hidden: true })
})

test('a folder among dropped files is refused at once, and not when the message goes', async () => {
  const { home } = inUse.workplace
  const brief = path.join(home, 'brief.md')
  writeFileSync(brief, 'A poster')
  await chat.newTask()
  const composer = await useComposer(inUse.program.page)
  await composer.drop(home, brief)
  await inUse.program.page.waitForSelector(`.toast ::-p-text(${path.basename(home)})`)
  await expect.poll(composer.content).toBe('[brief.md]')
  await composer.clear()
})

const WHOLE = /·19 ·+/
const CUT_OFF = /·29 ·+[^]*\.\./

test('whatever is killed while an answer comes, what was shown stays and the next is answered', async () => {
  const record = path.join(inUse.workplace.home, '.corvale/run/host.pid')
  await chat.newTask()
  await chat.say('/play text:20x20')
  const shown: RegExp[] = [WHOLE]
  await chat.shows(...shown)
  for (const victim of ['runtime', 'program']) {
    await chat.say('/play text:30x30 slow:60000')
    await chat.shows(...shown, CUT_OFF)
    await wait(Math.random() * 500)
    if (victim === 'runtime') process.kill(JSON.parse(readFileSync(record, 'utf8')).pid, 'SIGKILL')
    else {
      process.kill(inUse.program.processId, 'SIGKILL')
      await inUse.program.exited
      await start()
      await chat.openTask('/play text:20x20')
    }
    shown.push(CUT_OFF)
    await chat.shows(...shown)
    await chat.say('/play text:20x20')
    shown.push(WHOLE)
    await chat.shows(...shown)
  }
})
