/*
 * Picks skills from the composer's menu and checks where they end up in the text, which message
 * takes them along and when a cloud task asks first. The tests run in order on one program. The
 * skill that an agent writes in the first is the one chosen in the second, and each leaves an
 * empty composer behind.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useComposer } from '../support/composer'
import { dropFiles } from '../support/dropFiles'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()
const page = () => inUse.program.page
const press = (name: string) => page().locator(`[data-test=${name}]`).click()
const toast = (text: string) => page().waitForSelector(`.toast ::-p-text(${text})`)
const chosen = () =>
  page().$$eval('.home .composer-chip__name', (chips) => chips.map((chip) => chip.textContent))

async function openPicker(): Promise<void> {
  await page().locator('.app-prompt-input [aria-haspopup=menu]').click()
  const entry = page().locator('.add-panel [role=menuitem]:last-child')
  // Hovering opens the list but must leave the focus alone, so that a passing pointer doesn't take
  // the keyboard away from the text.
  await entry.hover()
  await page().waitForSelector('[data-test=skill-picker-search]:not(:focus)')
  // Who chooses the entry means to search.
  await entry.click()
  await page().waitForSelector('[data-test=skill-picker-search]:focus')
}

test('a skill that an agent wrote on this machine is there for the next task', async () => {
  await chat.say('Create a file named posters/SKILL.md with # Posters')
  await toast('已收录 1 个技能到技能库：posters')
  await chat.newTask()
  await openPicker()
  await page().keyboard.type('post')
  // Enter takes an option of the filtered list, so the filter has to be down to one before the key
  // is pressed.
  await page().waitForSelector('.skill-option:only-child')
  await page().keyboard.press('Enter')
  await expect.poll(chosen).toEqual(['Posters'])
  // Removes the chosen skill again, as the next test begins with an empty text.
  await page().keyboard.press('Backspace')
})

test('a chosen skill joins the text where the user writes, and goes with no other message', async () => {
  const composer = await useComposer(page())
  await composer.focus()
  await page().keyboard.type('Hello')
  await openPicker()
  await press('skill-picker-item-posters')
  await page().keyboard.type(' world')
  // The content shows a skill as its name in brackets, at the place where the cursor was.
  await expect.poll(composer.content).toBe('Hello[Posters] world')

  // The unsent draft stays with the new task. The message sent here must not carry its skill,
  // which the pattern checks by refusing "Posters" anywhere in it. The case matters, since the
  // first message says "posters".
  await chat.openTask('Create a file')
  await chat.say('Who are you?')
  await chat.shows(/posters/, /^(?!.*Posters).*Who are you\?.*practice agent/s)

  await chat.newTask()
  await page().keyboard.type('!')
  // On return the draft is back with its skill moved to the front, and the typed mark lands at the
  // end.
  await expect.poll(composer.content).toBe('[Posters]Hello world!')
  await page().keyboard.press('Enter')
  await chat.shows(/Posters/)
  await openPicker()
  await press('skill-picker-item-posters')
  // This skill is chosen inside the task just begun and not sent, so it has to stay there while
  // the other task is used.
  await expect.poll(composer.content).toBe('[Posters]')
  await chat.openTask('Create a file')
  await chat.shows(/posters/, /Who are you/)
  await chat.say('Are you there?')
  await chat.shows(/posters/, /Who are you/, /^(?!.*Posters).*Are you there\?.*practice agent/s)
  await chat.openTask('Hello world!')
  await expect.poll(composer.content).toBe('[Posters]')
  // Leaves the task whose draft still holds a skill, because the next test expects to see just its
  // own.
  await chat.newTask()
})

test('a skill that only this machine has asks before a cloud task takes it along', async () => {
  // Lies outside the skill store, so the program learns of it only through the drop below.
  const folder = path.join(inUse.workplace.home, 'my-posters')
  mkdirSync(folder)
  writeFileSync(path.join(folder, 'SKILL.md'), '---\nname: my-posters\n---\nDraw posters.\n')

  await openPicker()
  await press('skill-picker-upload')
  await dropFiles(page(), '[data-test=skill-import-dropzone]', [folder])
  await expect.poll(chosen).toEqual(['my-posters'])

  await chat.chooseCloud()
  // Declining drops the skill from the message but not from this machine, so it can be picked
  // again below.
  await press('cloud-install-cancel')
  await toast('已取消选择技能')
  await expect.poll(chosen).toEqual([])

  await openPicker()
  await press('skill-picker-item-my-posters')
  // The cloud is already chosen this time, so the question comes as soon as the skill is picked.
  await press('cloud-install-confirm')
  await expect.poll(chosen).toEqual(['my-posters'])
  await chat.say('Draw one')
  await chat.shows(/my-posters.*Draw one.*Following the skill "my-posters"/s)
})
