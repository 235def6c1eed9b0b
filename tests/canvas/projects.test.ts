/*
 * Walks through the list of canvases in the running program: making, finding, renaming, copying
 * and deleting them, by mouse and by keys, with failing requests and for several accounts. The
 * tests share one program and must run in order, because the canvases and the sign-in that one
 * leaves behind are what the next starts from. Most helpers act on the page as a user would, while
 * post and create go to the backend directly, so the list has to be opened anew before it can be
 * expected to show their canvases.
 */
import type { KeyInput } from 'puppeteer-core'
import { beforeEach, expect, test } from 'vitest'
import { enterApplication } from '../support/enterApplication'
import { postToCanvases } from '../support/openCanvas'
import { pasteInto } from '../support/pasteInto'
import { signIn } from '../support/signIn'
import { useProgram } from '../support/useProgram'

const inUse = useProgram({ signedIn: false })
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
const BASE = '/zobrin/canvas/v1'

const click = (selector: string) => page().locator(selector).click()
const titles = () =>
  page().$$eval('.project__texts button', (all) => all.map((one) => one.textContent.trim()))
/**
 * Compares the whole list in its order, so a canvas too many fails as well. Without arguments it
 * waits for an empty list.
 */
const shows = (...expected: string[]) => expect.poll(titles).toEqual(expected)
const sees = (text: string) => page().waitForSelector(`::-p-text(${text})`)
const openList = async () => {
  await page().evaluate(() => void (location.hash = '/canvas'))
  await page().waitForSelector('.new-canvas')
}
/**
 * The title has to match in full, so "Board 07" does not pick "Board 07 副本". It should be on the
 * list only once.
 */
async function choose(title: string, entry: string): Promise<void> {
  await page().hover(`.project:has([title="${title}"])`)
  await click(`.project:has([title="${title}"]) [aria-haspopup]`)
  await click(`[role=menuitem] ::-p-text(${entry})`)
}

/**
 * Gives a point for a raw mouse press, which unlike a locator neither waits nor looks for its
 * target. A box at x 100 with a width of 40 gives 120. An element that is absent or not visible
 * makes it throw.
 */
async function middleOf(selector: string): Promise<[number, number]> {
  const { x, y, width, height } = (await (await page().$(selector))!.boundingBox())!
  return [x + width / 2, y + height / 2]
}

const post = (path: string, body: object) =>
  postToCanvases(page(), inUse.workplace, `project/${path}`, body)
async function create(...names: string[]): Promise<void> {
  for (const title of names) await post('create', { title })
}

// A test that breaks off halfway would otherwise leave its fault to the next one.
beforeEach(() => faults().reset())

test('canvases are made, found again, renamed, copied and deleted', async () => {
  await enterApplication(page(), inUse.workplace)
  await openList()
  await click('.new-canvas')
  await page().waitForFunction(() => /#\/canvas\/\d+/.test(location.hash))
  await openList()
  await shows('未命名画布')

  await click('[title="未命名画布"]')
  // The angle brackets show that a title is treated as text: taken for markup, the tag would be
  // missing from the textContent that is compared.
  await page().keyboard.type('椅子 <i>')
  await page().keyboard.press('Escape')
  await shows('未命名画布')
  await choose('未命名画布', '重命名')
  await page().keyboard.type('椅子 <i>')
  await page().keyboard.press('Enter')
  await shows('椅子 <i>')
  // A press beside the field ends the typing, and nothing else.
  await click('[title="椅子 <i>"]')
  await page().mouse.click(...(await middleOf('.project__cover')))
  await page().waitForSelector('.project [title="椅子 <i>"]')
  // The same cover opens the editor when no title is being typed, as the third test relies on.
  expect(await page().$('.canvas-editor')).toBeNull()
  await choose('椅子 <i>', '复制')
  await shows('椅子 <i> 副本', '椅子 <i>')

  await page().type('.project-bar input', ' 副本')
  await shows('椅子 <i> 副本')
  await choose('椅子 <i> 副本', '删除')
  // The search is still on, so the list is empty only for this word. Clearing it must show that
  // the original was not deleted with its copy.
  await sees('没有匹配的画布')
  await click('.project-bar [aria-label=重置]')
  await shows('椅子 <i>')
})

test('keys alone rename, copy and delete canvases, and go on from where they were', async () => {
  const press = async (...keys: KeyInput[]) => {
    for (const key of keys) await page().keyboard.press(key)
  }
  // The next key goes to whatever holds the focus, so each step first waits until the focus is
  // where it belongs.
  const opensMenu = () => page().waitForSelector('[role=menuitem]:focus')
  const isBackOn = (selector: string) => page().waitForSelector(`.project ${selector}:focus`)
  await page().focus('.project [aria-haspopup]')
  await press('Enter')
  await opensMenu()
  // Enter on the first entry copies, one ArrowDown leads to renaming, and End leads to deleting.
  await press('ArrowDown', 'Enter')
  await isBackOn('input')
  await page().keyboard.type('Stool')
  await press('Enter')
  await isBackOn('[title=Stool]')
  await press('Tab', 'Enter')
  await opensMenu()
  await press('Enter')
  await shows('Stool 副本', 'Stool')
  // This is the button of Stool and not of its copy: the deletion that follows from here leaves
  // only the copy.
  await isBackOn('[aria-haspopup]')
  await press('Enter')
  await opensMenu()
  await press('End', 'Enter')
  await shows('Stool 副本')
  // The button that opened the menu is gone with its card, so the focus has to move to a card that
  // is left.
  await isBackOn('.project__cover')
  await click('[title="Stool 副本"]')
  await page().keyboard.type('椅子 <i>')
  await press('Enter')
  await shows('椅子 <i>')
})

test('a copy holds what was on its way when the canvas was left, and the newest name stays', async () => {
  const enter = async () => {
    await click('.project__cover')
    await page().waitForSelector('.canvas-editor[data-ready=true]')
  }
  await openList()
  await enter()
  // The delay keeps the picture on its way while the canvas is left and copied. It is lifted only
  // once the copy is on the list.
  faults().set({ delayMs: 1_000 })
  await pasteInto(page(), { pictures: ['chair.png'] })
  await click('[data-test=canvas-back]')
  await shows('椅子 <i>')
  await choose('椅子 <i>', '复制')
  await shows('椅子 <i> 副本', '椅子 <i>')
  faults().reset()
  // The first cover on the list is that of the copy, which stands above its original.
  await enter()
  await page().waitForSelector('.image-card ::-p-text(chair.png)')

  // With each update refused, the name typed in the editor cannot reach the backend. The later
  // name from the list has to win over it when the canvas is opened again.
  faults().set({ status: { path: `${BASE}/canvas/update`, status: 503, times: 1_000 } })
  await click('[data-test=canvas-title]')
  await page().waitForSelector('[data-test=canvas-title-field]:focus')
  await page().keyboard.type('stool')
  await page().keyboard.press('Enter')
  await click('[data-test=canvas-back]')
  await shows('椅子 <i> 副本', '椅子 <i>')
  await choose('椅子 <i> 副本', '重命名')
  await page().keyboard.type('table')
  await page().keyboard.press('Enter')
  await shows('table', '椅子 <i>')
  faults().reset()
  await enter()
  await page().waitForSelector('[data-test=canvas-title] ::-p-text(table)')
  await click('[data-test=canvas-back]')
  await shows('table', '椅子 <i>')
  await choose('table', '删除')
  await shows('椅子 <i>')
})

test('nothing leads back to a canvas that was deleted', async () => {
  await openList()
  await click('.new-canvas')
  await page().waitForSelector('.canvas-editor[data-ready=true]')
  await click('[data-test=canvas-back]')
  await page().waitForSelector('[title="未命名画布"]')
  await choose('未命名画布', '删除')
  await page().waitForSelector('[title="未命名画布"]', { hidden: true })
  // Goes back to the address of the editor, whose canvas no longer exists.
  await page().evaluate(() => history.back())
  await sees('画布不存在')
  await page().waitForSelector('.new-canvas')
})

test('all canvases can be reached in a window that holds more than a page of them, in either order', async () => {
  await page().setViewport({ width: 1400, height: 2400 })
  // Two digits make the order by name the same as the order by number. Without the padding, "Board
  // 10" would come before "Board 2".
  const names = Array.from({ length: 30 }, (_, index) => `Board ${String(index).padStart(2, '0')}`)
  await create(...names)
  // Leaves for the home page first, since setting a hash that is already there changes nothing and
  // the list would not be opened anew.
  await page().evaluate(() => void (location.hash = '/'))
  await openList()
  await shows(...names.toReversed(), '椅子 <i>')
  await click('.project-bar__order')
  await click('[role=menuitemradio] ::-p-text(按画布名称)')
  // The chair canvas is left out, so the test does not depend on where a Chinese title is sorted
  // among Latin ones.
  await expect
    .poll(async () => (await titles()).filter((one) => one.startsWith('Board')))
    .toEqual(names)
})

test('a failure is told and leaves what is shown, and another try brings the list', async () => {
  await page().setViewport({ width: 1400, height: 900 })
  const before = await titles()
  // The deletion uses up one failure and the search the other, so the button in the notice finds
  // the service working again.
  faults().set({ status: { path: `${BASE}/project`, status: 500, times: 2 } })
  await choose('Board 00', '删除')
  await sees('删除失败')
  expect(await titles()).toEqual(before)
  await page().type('.project-bar input', 'Board 07')
  await click('.notice-bar button')
  await shows('Board 07')
})

test('what was done is on the list though its answer got lost', async () => {
  await click('.project-bar [aria-label=重置]')
  await page().waitForSelector('[title="Board 00"]')
  for (const path of ['copy', 'update']) {
    // The backend does what it is asked and still answers 502, so the page hears of a failure
    // although the list has changed.
    const status = { path: `${BASE}/project/${path}`, status: 502, times: 1, isCarriedOut: true }
    faults().set({ status })
    if (path === 'copy') await choose('Board 07', '复制')
    else {
      await choose('Board 07 副本', '重命名')
      await page().keyboard.type('Board 07 b')
      await page().keyboard.press('Enter')
    }
    await sees('失败: 请求失败')
    await page().waitForSelector(`[title="${path === 'copy' ? 'Board 07 副本' : 'Board 07 b'}"]`)
  }
})

test('whoever signs in on the list sees canvases of their own, and can clear away what was deleted elsewhere', async () => {
  const show = () => page().evaluate(() => window.__qfSyncAuthDataNow!())
  await signIn(page(), inUse.workplace, '13800000002')
  await show()
  const { canvas } = await post('create', { title: 'Gone' })
  await page().evaluate(() => void (location.hash = '/'))
  await page().waitForSelector('.home')
  await openList()
  await shows('Gone')
  await signIn(page(), inUse.workplace, '13800000003')
  await show()
  await shows()
  await signIn(page(), inUse.workplace, '13800000002')
  await show()
  await shows('Gone')
  // Deleted behind the back of the page, which still shows the card. Deleting it there must remove
  // it although the backend no longer has it.
  await post('delete', { id: canvas.id })
  await choose('Gone', '删除')
  await shows()
})
