import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

/** Of skills and of experts. */
const COUNT = 200

export function addSkills(home: string): void {
  for (let index = 0; index < COUNT; index++) {
    const folder = path.join(home, '.corvale/skills', `skill-${index}`)
    mkdirSync(folder, { recursive: true })
    const about = `name_cn: 技能 ${index}\ndescription: What skill ${index} does for a designer`
    writeFileSync(path.join(folder, 'SKILL.md'), `---\n${about}\n---\n`)
  }
}

/** Reads on until its last card is there, and what follows from that is done. */
const open = (page: Page, address: string, cards: string, count: number) =>
  pageTasks(page, async () => {
    await page.evaluate(
      async (hash, selector, least) => {
        location.hash = hash
        const drawn = document.getElementsByClassName(selector)
        while (drawn.length < least) {
          drawn[drawn.length - 1]?.scrollIntoView()
          await new Promise(requestAnimationFrame)
        }
      },
      address,
      cards,
      count,
    )
    await page.waitForNetworkIdle({ idleTime: 500 })
  })

/** The pages of skills and experts, with more of them than anybody has. */
export async function benchSkillPages(): Promise<void> {
  const place = await createWorkplace()
  addSkills(place.home)
  place.services.faults.set({ marketSize: COUNT })
  const program = await launchProgram(place)
  const { page } = program
  await enterApplication(page, place)
  await page.waitForNetworkIdle({ idleTime: 1000 })
  // The market's first page holds a hundred.
  const market = await open(page, '#/skills', 'skill-card', 100)
  const installed = await open(page, '#/skills/installed', 'installed-card', COUNT)
  const experts = await open(page, '#/experts', 'expert-card', COUNT)
  await program.kill()
  await place.dispose()
  const pages = { 'skills: market': market, 'skills: installed': installed, experts }
  for (const [name, { longest }] of Object.entries(pages))
    row(`${COUNT} ${name}, longest task`, `${longest.toFixed(0)} ms`, 'at most 50 ms')
}
