import { expect, test } from 'vitest'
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
