import type { Page } from 'puppeteer-core'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const TASKS = 2000
const HOUR = 3_600_000

/** Years of work, from before this start of the page. */
async function storeTasks(page: Page): Promise<void> {
  await page.evaluate(
    (count, hour) => {
      const tasks = Array.from({ length: count }, (_, index) => {
        const updatedAt = Date.now() - index * hour
        const title = `Poster ${index} for the exhibition`
        return { id: `t${index}`, title, status: 'completed', taskType: 'cloud', updatedAt }
      })
      window.UserStorage!.set('tasks_v2', tasks)
    },
    TASKS,
    HOUR,
  )
  await page.reload()
  await page.waitForSelector('.task')
}

/** Until the last one is there. */
const readOn = (page: Page) =>
  page.evaluate(async (count) => {
    const list = document.querySelector('.tasks__list')!
    while (list.querySelectorAll('.task').length < count) {
      list.scrollTop += 150
      await new Promise(requestAnimationFrame)
    }
  }, TASKS)

/** A long list, unfolded, holds up neither those who read it nor those who talk beside it. */
export async function benchTaskList(): Promise<void> {
  const place = await createWorkplace()
  const { page, kill } = await launchProgram(place, { networkEnabled: false })
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, place)
  await storeTasks(page)
  const chat = useChat(() => page)
  await chat.chooseCloud()
  await page.click('.tasks__toggle')

  /** Until its answer is there, and the list has been told. */
  async function say(turns: number): Promise<void> {
    await chat.say('/play text:20x50')
    await page.waitForFunction(
      (count) => document.querySelectorAll('.message-actions').length >= count,
      {},
      turns,
    )
    await new Promise((resolve) => setTimeout(resolve, 500))
  }
  const measure = async (what: string, act: () => Promise<unknown>) => {
    const { longest } = await pageTasks(page, act)
    row(`${TASKS} tasks, longest task ${what}`, `${longest.toFixed(0)} ms`, 'at most 50 ms')
  }
  await measure('beginning another', () => say(1))
  await measure('in its next turn', () => say(2))
  await measure('scrolling the list', () => readOn(page))
  await kill()
  await place.dispose()
}
