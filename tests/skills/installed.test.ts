/*
 * Works on the page of installed skills: removing many at once, removing one from its card, and
 * opening a folder. The tests build on each other. The first empties the list, the second fills it
 * with three skills of its own and leaves one, and the last opens that one's folder.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

/** A system without a file manager. */
const tools = mkdtempSync(path.join(tmpdir(), 'tools-'))
writeFileSync(path.join(tools, 'xdg-open'), '#!/bin/sh\nexit 3\n', { mode: 0o755 })
/**
 * The folder comes first in the path, so this command is found before one that the system may
 * have.
 */
const env = { PATH: `${tools}${path.delimiter}${process.env.PATH}` }

const { inUse, chat } = useChatProgram({ env })
const page = () => inUse.program.page
const press = (name: string) => page().locator(`[data-test=${name}]`).click()
const toast = (text: string) => page().waitForSelector(`.toast ::-p-text(${text})`)
/**
 * Sorted, so that the order of the cards doesn't matter: one, two and three come out as one,
 * three, two.
 */
const shown = () =>
  page().$$eval('[data-test^=skill-card-][class*=installed]', (cards) =>
    cards.map((card) => card.getAttribute('data-test')!.replace('skill-card-', '')).toSorted(),
  )
/**
 * Lists the skill folders in the sandbox of the newest listed task. The path
 * "/root/.spindrel/skills/idea-salon" splits into an empty string, "root", ".spindrel", "skills"
 * and "idea-salon", so index 4 is the skill. Deeper files repeat the name, so callers ask only
 * whether it is contained.
 */
const inSandbox = () =>
  page().evaluate(async () => {
    const [task] = window.UserStorage!.get<Array<{ id: string }>>('tasks_v2')!
    const dirPath = '/root/.spindrel/skills'
    const query = { dirPath, sessionKey: task!.id, maxDepth: 2 }
    const files = await window.api.sandbox.listSandboxFiles(query)
    return files.map(({ path }) => path.split('/')[4])
  })

test('many skills go at once with their cloud copies, and one that stays there is told', async () => {
  // A cloud task comes first, because the removal needs a sandbox that holds the skills.
  await chat.chooseCloud()
  await chat.say('Which skills do you have?')
  await chat.shows(/My skills:.*idea-salon/s)
  inUse.workplace.services.faults.set({ stuckSkill: 'idea-salon' })

  await page().locator('nav ::-p-text(技能)').click()
  await page().locator('::-p-text(我的技能)').click()
  await expect.poll(shown).toEqual(['idea-salon', 'inspiration-pocket'])
  await press('batch-toggle')
  await press('batch-select-all')
  await press('batch-uninstall')
  await press('uninstall-confirm')
  await toast('云端记录删除失败')
  await expect.poll(shown).toEqual([])
  await expect.poll(inSandbox).not.toContain('inspiration-pocket')
  // Checked only after the other skill has gone. Any earlier, it might be there simply because the
  // removal hadn't reached it.
  expect(await inSandbox()).toContain('idea-salon')
})

test('an uninstall from a card leaves the selection on, and waits for a run to end', async () => {
  const uninstall = async (slug: string) => {
    await page().locator(`[data-test=skill-card-${slug}] [data-test=skill-card-more]`).click()
    await press('more-item-uninstall')
    await press('uninstall-confirm')
  }
  for (const slug of ['one', 'two', 'three']) {
    const folder = path.join(inUse.workplace.home, '.corvale/skills', slug)
    mkdirSync(folder, { recursive: true })
    // Written straight to the disk, so the page has to discover these skills when it opens.
    writeFileSync(path.join(folder, 'SKILL.md'), `---\nname: ${slug}\n---\nText`)
  }
  await page().locator('nav ::-p-text(技能)').click()
  await page().locator('::-p-text(我的技能)').click()
  await expect.poll(shown).toEqual(['one', 'three', 'two'])
  await press('batch-toggle')
  // Only this one is selected, and the count must still be 1 after another card's skill is gone.
  await press('batch-pick-one')
  await uninstall('two')
  await expect.poll(shown).toEqual(['one', 'three'])
  await page().waitForSelector('[data-test=batch-count] ::-p-text(1)')

  // Slows the upload down, so that the uninstall is asked for while the run is still busy. It must
  // take effect in the end, and not be dropped.
  inUse.workplace.services.faults.set({ delayMs: 1_000 })
  await press('batch-upload')
  await page().waitForSelector('[data-test=installed-busy]')
  await uninstall('three')
  await expect.poll(shown).toEqual(['one'])
  // No hook resets the faults here, so the delay would last into the next test.
  inUse.workplace.services.faults.reset()
})

test('a folder that the system can not open is named', async () => {
  await page().locator('[data-test=skill-card-one] [data-test=skill-card-more]').click()
  await press('more-item-folder')
  await toast('.corvale/skills/one')
})
