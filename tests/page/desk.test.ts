/*
 * Drives a launched program through its page, from the first start over sign-in, tasks, keyboard
 * and canvas to a restart and a change of accounts. One program and one workplace serve the whole
 * file, so order matters: the first test needs a page where nobody has signed in, and the group
 * below signs in before its own tests. Helpers read the shared page variable at each call, because
 * the restart replaces it.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { KeyInput, Page } from 'puppeteer-core'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Program, Workplace } from '../support/launchProgram'
import { layOutCanvas, openCanvas } from '../support/openCanvas'

let place: Workplace
let program: Program
let page: Page

const enter = (phone?: string) => enterApplication(page, place, phone)

/**
 * Called again after quit with the same workplace, so that what was stored there can be found by
 * the next program. Both variables must be replaced, since the old page ends with the old program.
 */
async function start(): Promise<void> {
  program = await launchProgram(place)
  page = program.page
}

const textOf = (selector: string) =>
  page.$$eval(selector, (found) => found.map((element) => element.textContent.trim()))

/**
 * Polls because the lists change some time after a key or click. Order and number of the texts
 * must match as well.
 */
const waitForTexts = (selector: string, texts: string[]) =>
  expect.poll(() => textOf(selector)).toEqual(texts)

/** Puts tasks into the account's storage, where the chat page will put them. */
async function storeTasks(titles: string[]): Promise<void> {
  // The ids follow the position, so the second title becomes t1. Each task is a second older than
  // the one before it, which makes the given order the one from newest to oldest.
  await page.evaluate((given) => {
    const tasks = given.map((title, index) => {
      const updatedAt = Date.now() - index * 1000
      return { id: `t${index}`, title, status: 'completed', taskType: 'local', updatedAt }
    })
    window.UserStorage!.set('tasks_v2', tasks)
  }, titles)
  // The page has to start again to take up what was just put into its storage.
  await page.reload()
  await page.waitForSelector('.home')
}

beforeAll(async () => {
  place = await createWorkplace()
  await start()
})

// The program goes first, since it works in the place that is then removed.
afterAll(async () => {
  await program.quit()
  await place.dispose()
})

test('a first start speaks the language of the system', async () => {
  await page.waitForSelector('.signed-out')
  expect(await textOf('h1')).toEqual(['CRV设计智能体'])
})

test('a signed-out user is led to the sign-in page, a signed-in one away from it', async () => {
  await page.waitForSelector('.signed-out')
  await page.evaluate(() => (location.hash = '#/settings'))
  await page.waitForFunction(() => location.hash === '#/login')
  await enter()
  await page.evaluate(() => (location.hash = '#/landing'))
  await page.waitForFunction(() => location.hash === '#/')
})

describe('signed in', () => {
  // Runs when this group begins, after the two tests above, so the first of them still meets a
  // signed-out page.
  beforeAll(() => enter())

  test('every symbol is drawn, none shows as its name', async () => {
    // The symbol font draws a whole name as one sign. Where that fails, the name is written out in
    // letters and becomes wider than its box, which scrollWidth shows.
    const wide = () =>
      page.$$eval('.material-symbols-rounded', (symbols) =>
        symbols
          .filter((symbol) => symbol.scrollWidth > symbol.clientWidth + 1)
          .map((s) => s.textContent),
      )
    await expect.poll(wide).toEqual([])
  })

  test('the browser’s own menu comes only where there is text to copy or to paste', async () => {
    // dispatchEvent returns false when a handler has cancelled the event, so false means that the
    // page keeps the browser's menu away.
    const comesAt = (selector: string) =>
      page.$eval(selector, (place) =>
        place.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })),
      )
    expect(await comesAt('.home h1')).toBe(false)
    expect(await comesAt('.app-prompt-input__textarea')).toBe(true)
    await page.$eval('.home h1', (title) => getSelection()!.selectAllChildren(title))
    expect(await comesAt('.home h1')).toBe(true)
    // A selection left behind would let the menu come in later tests too.
    await page.evaluate(() => getSelection()!.removeAllRanges())
  })

  test('a task is found, opened, renamed and deleted', async () => {
    await storeTasks(['Poster', 'Coffee brand', 'Lamp'])
    await waitForTexts('.task__title', ['Poster', 'Coffee brand', 'Lamp'])

    await page.click('#sidebar-topbar-actions button:last-child')
    // Nothing was clicked to reach the field, so it must take the focus as the search opens. The
    // capitals show that case doesn't matter.
    await page.keyboard.type('BRAND')
    await waitForTexts('.result__title', ['Coffee brand'])
    // A click beside the field must not take the keys away.
    await page.click('.search h2')
    await page.keyboard.press('Enter')
    // Coffee brand was the second title given, hence t1.
    await page.waitForFunction(() => location.hash === '#/chat?sessionId=t1')
    await page.waitForSelector('.app-prompt-input__textarea:focus')

    await page.click('.task.is-active', { button: 'right' })
    await page.click('.task-menu button:first-child')
    // The old title is gone in the result, so the field has to open with its whole text selected
    // and ready for typing.
    await page.keyboard.type('Tea brand')
    await page.keyboard.press('Enter')
    await waitForTexts('.task__title', ['Poster', 'Tea brand', 'Lamp'])

    await page.click('.task.is-active', { button: 'right' })
    await page.click('.task-menu .is-danger')
    await page.waitForSelector('.ui-dialog')
    await page.keyboard.press('Enter')
    await waitForTexts('.task__title', ['Poster', 'Lamp'])
  })

  test('keys alone find, rename and delete tasks, and go on from where they were', async () => {
    await storeTasks(['Poster', 'Lamp', 'Chair'])
    const press = async (...keys: KeyInput[]) => {
      for (const key of keys) await page.keyboard.press(key)
    }
    const waitForFocus = (selector: string, text: string) =>
      page.waitForFunction(
        (wanted, part) => {
          const { activeElement: place } = document
          return place?.matches(wanted) && place.textContent.includes(part)
        },
        {},
        selector,
        text,
      )
    await page.focus('.task')
    await press('ArrowDown')
    await waitForFocus('.task', 'Lamp')
    // Back on the first task, Tab reaches the button of its menu and Enter opens it. The Enter
    // that follows takes the first entry, which renames.
    await press('ArrowUp', 'Tab', 'Enter')
    await page.waitForSelector('.task-menu')
    await press('Enter')
    await page.waitForSelector('.task-rename')
    await page.keyboard.type('lyer')
    // Home must move the caret within the field and not the focus within the list: "lyer" replaces
    // the old title, and F then lands in front of it.
    await press('Home')
    await page.keyboard.type('F')
    await press('Enter')
    await waitForFocus('.task', 'Flyer')

    await press('Tab', 'Enter')
    await page.waitForSelector('.task-menu')
    // From the first entry, ArrowUp goes round to the last one, which deletes.
    await press('ArrowUp')
    // The key goes down without coming up. Puppeteer sends a second down of a held key as a
    // repetition, which the dialog has to ignore although its button already has the focus.
    await page.keyboard.down('Enter')
    // Every text includes the empty one, so only the selector decides here.
    await waitForFocus('.ui-dialog button', '')
    // Still held: this must not answer the question.
    await page.keyboard.down('Enter')
    await page.keyboard.up('Enter')
    await waitForTexts('.task__title', ['Flyer', 'Lamp', 'Chair'])
    await press('Enter')
    // The deleted task had the focus, which passes to the one that takes its place.
    await waitForFocus('.task', 'Lamp')
    await waitForTexts('.task__title', ['Lamp', 'Chair'])
  })

  test('a task menu opens where the pointer is, also when one is open already', async () => {
    await storeTasks(['Poster'])
    // The offset counts from the left edge of the task. Pointers at 60 and 20 are 40 apart, and so
    // must be the menus. The second click comes while the first menu is still open.
    const menuAt = async (x: number) => {
      await page.click('.task', { button: 'right', offset: { x, y: 10 } })
      return page.$eval('.task-menu', (menu) => menu.getBoundingClientRect().left)
    }
    const first = await menuAt(60)
    expect(first - (await menuAt(20))).toBe(40)
    await page.keyboard.press('Escape')
  })

  test('a long list unfolds as far as one scrolls', async () => {
    await storeTasks(Array.from({ length: 300 }, (_, index) => `Poster ${index}`))
    await page.click('.tasks__toggle')
    // Wheel events go to whatever is under the pointer, so it has to rest on the list first.
    await page.hover('.task')
    // Each poll scrolls on and then reads the last title drawn. The titles count from 0, so the
    // last of 300 is Poster 299.
    const isAtEnd = async () => {
      await page.mouse.wheel({ deltaY: 5000 })
      return (await textOf('.task__title')).at(-1)
    }
    await expect.poll(isAtEnd).toBe('Poster 299')
    await page.click('.tasks__toggle')
    expect(await textOf('.task__title')).toHaveLength(10)
  })

  test('keys that belong to an input method do not end a renaming', async () => {
    await storeTasks(['Poster'])
    await page.click('.task', { button: 'right' })
    await page.click('.task-menu button:first-child')
    await page.$eval('.task-rename', (field) => {
      // isComposing marks keys with which an input method picks its signs. If one of them closed
      // the field, the text typed next would not reach it.
      for (const key of ['Enter', 'Escape'])
        field.dispatchEvent(new KeyboardEvent('keydown', { key, isComposing: true }))
    })
    await page.keyboard.type('海报')
    await page.keyboard.press('Enter')
    await waitForTexts('.task__title', ['海报'])
  })

  test('the canvas entry leads back to the editor that was left, and from there to the list', async () => {
    // nth-child counts from 1: the second entry is the canvas, the third the experts. Clicking the
    // canvas entry goes to the editor when coming from elsewhere, and to the list when the editor
    // is already open.
    const follow = async (entry: number, hash: string) => {
      await page.click(`nav button:nth-child(${entry})`)
      await page.waitForFunction((expected) => location.hash === expected, {}, hash)
    }
    const canvas = await layOutCanvas(page, place)
    await openCanvas(page, canvas)
    await page.waitForSelector('nav button:nth-child(2).is-active')
    await follow(3, '#/experts')
    await follow(2, `#/canvas/${canvas}`)
    await follow(2, '#/canvas')
  })

  test('the wheel reaches the end of a dialog that is higher than its window', async () => {
    // The low window makes the dialog higher than what can be seen, which the check before
    // scrolling confirms. A threshold of 1 then asks for the whole button.
    await page.setViewport({ width: 733, height: 400 })
    await page.click('nav button:nth-child(3)')
    await page.locator('.expert-card h3 button').click()
    const end = (await page.waitForSelector('.ui-dialog footer button:last-child'))!
    expect(await end.isIntersectingViewport()).toBe(false)
    await page.hover('.ui-dialog h2')
    await page.mouse.wheel({ deltaY: 1000 })
    await expect.poll(() => end.isIntersectingViewport({ threshold: 1 })).toBe(true)
    await page.keyboard.press('Escape')
    // Null lifts the fixed size again, so that the tests after this one get the window's own.
    await page.setViewport(null)
  })

  test('the chosen language holds after a restart, and so does the sign-in', async () => {
    const before = await textOf('nav button')
    await page.click('#btn-settings')
    // Chooses whichever language is not in use, so the test doesn't depend on what earlier ones
    // left.
    const isEnglish = await page.evaluate(() => document.documentElement.lang === 'en-US')
    await page.click(isEnglish ? '#user-menu-lang-zh' : '#user-menu-lang-en')
    await expect.poll(() => textOf('nav button')).not.toEqual(before)
    const after = await textOf('nav button')
    await program.quit()
    await start()
    // Nobody signs in after the restart, so reaching the home page shows that the sign-in was
    // kept.
    await page.waitForSelector('.home')
    await waitForTexts('nav button', after)
  })

  test('each account has its own tasks', async () => {
    await storeTasks(['Of the first account'])
    await page.click('#btn-settings')
    await page.click('#user-menu-logout')
    await page.waitForSelector('.signed-out')
    await enter('13800000002')
    await waitForTexts('.task__title', [])
    // Storing under the second account as well shows that this doesn't overwrite the tasks of the
    // first.
    await storeTasks(['Of the second account'])
    await page.click('#btn-settings')
    await page.click('#user-menu-logout')
    await page.waitForSelector('.signed-out')
    await enter()
    await waitForTexts('.task__title', ['Of the first account'])
  })
})
