/*
 * Follows a skill from the market to this machine, into the sandbox and into the messages sent
 * with it. It also checks that neither an installation nor a choice made on another page disturbs
 * what the user is doing. The tests share one program, which the first one restarts halfway.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
/**
 * Asked for anew each time, since a restart puts another program with another page in use.
 */
const page = () => inUse.program.page
const onDisk = (slug: string) =>
  existsSync(path.join(inUse.workplace.home, '.corvale/skills', slug, 'SKILL.md'))

const openMarket = () => page().locator('nav ::-p-text(技能)').click()
const click = (slug: string) => page().locator(`[data-test=skill-card-${slug}] button`).click()
const toast = (text: string) => page().waitForSelector(`.toast ::-p-text(${text})`)
const chosenSkill = () =>
  page().$eval('.home .composer-chip__name', ({ textContent }) => textContent)

test('a skill of the market is added with one click, and named by the messages that went with it', async () => {
  await openMarket()
  await click('storylens')
  await toast('已安装到本机')
  await page().waitForSelector('.home .app-prompt-input__skill-tag')
  expect([await chosenSkill(), onDisk('storylens')]).toEqual(['StoryLens', true])
  await chat.chooseCloud()
  await chat.say('Tell my story')
  // The pattern wants the skill's name, the text and the slug in this order, and its flag lets
  // them stand on different lines.
  await chat.shows(/StoryLens.*Tell my story.*storylens/s)

  // After the restart the message can only name its skill from what was stored.
  await inUse.program.quit()
  await start()
  await chat.openTask('Tell my story')
  await chat.shows(/StoryLens.*Tell my story/s)
})

/** The first task in the cloud brings it. */
async function getSandbox(): Promise<void> {
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('/play text:1')
  await chat.shows(/0/)
}

test('with a sandbox it lands there too, and whoever leaves meanwhile stays where they are', async () => {
  // The sandbox has to exist before the click, or the skill would be installed on this machine
  // alone.
  await getSandbox()
  // The delay leaves time to go to another page before the skill has landed.
  inUse.workplace.services.faults.set({ skillsLandLateMs: 1500 })
  await openMarket()
  await click('dianma-chengjin')
  await page().locator('nav ::-p-text(专家)').click()
  await toast('已安装到本机与沙箱')
  // Adding a skill normally leads to the home page. Here the user has moved on, so the end of the
  // installation may not pull them back.
  expect(await page().evaluate(() => location.hash)).toContain('/experts')
  inUse.workplace.services.faults.reset()
})

test('what was typed stays while an expert and a skill are chosen on their pages', async () => {
  await chat.newTask()
  await page().type('.app-prompt-input__textarea', 'A poster')
  await page().locator('nav ::-p-text(专家)').click()
  // The button shows below the pointer.
  await page().locator('.expert-card').hover()
  await page().locator('.expert-card__summon').click()
  await page().waitForSelector('.home')
  // Polled, because the draft is put back after the home page appears.
  await expect.poll(chat.typed).toBe('A poster')
  await openMarket()
  await click('idea-salon')
  await page().waitForSelector('.home .app-prompt-input__skill-tag')
  // The skill stands ahead of the text that was already there.
  expect(await chat.typed()).toMatch(/Idea Salon.*A poster/s)
})
