import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useComposer } from '../support/composer'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()

const runningTasks = () =>
  inUse.program.page.$$eval('.task:has(.task-spinner)', (tasks) =>
    tasks.map((task) => task.querySelector('.task__title')!.textContent),
  )

test('agents that work in silence while the page is loaded anew show it, and can be stopped', async () => {
  const here = '/play text:1x7 silence'
  const inCloud = '/play text:1x8 silence'
  await chat.say(here)
  await chat.shows(/0 ·/)
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say(inCloud)
  await chat.shows(/0 ·/)
  await inUse.program.page.reload()
  await expect.poll(runningTasks).toEqual([inCloud, here])
  for (const [task, others] of [
    [inCloud, [here]],
    [here, []],
  ] as const) {
    await chat.openTask(task)
    await chat.stop()
    await expect.poll(runningTasks).toEqual(others)
    await chat.say('/play text:1x9')
    await chat.shows(/silence/, /text:1x9.*0/)
  }
})

test('what is said while a task is still opening waits for its past, and then goes out', async () => {
  const { program, workplace } = inUse
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('/play text:1x5')
  await chat.shows(/0 ·/)
  await chat.newTask()
  workplace.services.faults.set({ delayMs: 3_000 })
  await program.page.reload()
  await chat.openTask('/play text:1x5')
  await program.page.waitForSelector('.chat-page')
  await chat.say('/play text:2x5')
  await program.page.waitForSelector('.pending-messages')
  workplace.services.faults.reset()
  await chat.shows(/text:1x5/, /text:2x5[^]*1 ·/)
})

test('a message whose file was still being uploaded is there again, and goes out with it', async () => {
  const { program, workplace } = inUse
  const brief = path.join(workplace.home, 'brief.txt')
  writeFileSync(brief, 'Draw a poster')
  await chat.newTask()
  await chat.chooseCloud()
  const composer = await useComposer(program.page)
  await composer.pick(brief)
  await expect.poll(() => composer.content()).toContain('brief.txt')
  workplace.services.faults.set({ delayMs: 60_000 })
  await chat.say('/play text:1x6')
  await program.page.waitForSelector('.task-spinner')
  workplace.services.faults.reset()
  await program.page.reload()
  await chat.shows(/brief\.txt/)
  await program.page.locator('.error-block button').click()
  await chat.shows(/brief\.txt[^]*text:1x6[^]*0 ·/)
  await program.page.reload()
  await chat.shows(/brief\.txt[^]*text:1x6[^]*0 ·/)
  expect(await program.page.$$('.error-block')).toEqual([])
})

test('a message whose upload hangs can be taken back, and sent again with its file', async () => {
  const { program, workplace } = inUse
  const { page } = program
  const sketch = path.join(workplace.home, 'sketch.txt')
  writeFileSync(sketch, 'A line')
  await chat.newTask()
  await chat.chooseCloud()
  const composer = await useComposer(page)
  await composer.pick(sketch)
  await expect.poll(() => composer.content()).toContain('sketch.txt')
  workplace.services.faults.set({ delayMs: 120_000 })
  await chat.say('/play text:1x4')
  await page.waitForSelector('.pending-messages ::-p-text(sketch.txt)')
  await page.locator('.pending-messages small button').click()
  await expect.poll(() => composer.content()).toMatch(/sketch\.txt.*text:1x4/)
  workplace.services.faults.reset()
  await page.locator('.app-prompt-input__send:enabled').click()
  await chat.shows(/sketch\.txt[^]*text:1x4[^]*0 ·/)
})

test('of two messages whose uploads failed, the second is kept while the first is sent again', async () => {
  const { program, workplace } = inUse
  const { page } = program
  const { faults } = workplace.services
  const composer = await useComposer(page)
  async function attach(name: string): Promise<void> {
    const file = path.join(workplace.home, name)
    writeFileSync(file, name)
    await composer.pick(file)
    await expect.poll(() => composer.content()).toContain(name)
  }
  const isRefused = () => page.waitForSelector('.pending-messages', { hidden: true })
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('/play text:1x5')
  await chat.shows(/0 ·/)
  faults.set({ delayMs: 1_500, status: { path: '/storage', status: 403, times: 2 } })
  await attach('one.txt')
  await chat.say('/play text:1x6')
  await page.waitForSelector('.pending-messages')
  await attach('two.txt')
  await page.type('.app-prompt-input__textarea', '/play text:1x7')
  await isRefused()
  await page.keyboard.press('Enter')
  await expect.poll(() => composer.content()).toContain('one.txt')
  await isRefused()
  faults.reset()
  await page.focus('.app-prompt-input__textarea')
  await page.keyboard.press('Enter')
  await expect.poll(() => composer.content()).toContain('two.txt')
  await chat.shows(/0 ·/, /one\.txt[^]*text:1x6[^]*0 ·/)
  await page.reload()
  await chat.shows(/0 ·/, /two\.txt[^]*text:1x7[^]*重试/, /one\.txt[^]*text:1x6[^]*0 ·/)
})

test('formulas are set as well when the browser has kept what sets them', async () => {
  const { page } = inUse.program
  await chat.newTask()
  await chat.say('/play markdown')
  for (let load = 0; load < 3; load++) {
    await page.waitForSelector('mjx-container:not(:has(merror, [data-mjx-error])) svg')
    await expect.poll(async () => (await chat.turns()).join()).not.toMatch(/Math output error/)
    await page.reload()
    await chat.openTask('/play markdown')
  }
})
