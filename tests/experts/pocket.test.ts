/*
 * These tests cover the pocket, a panel of pictures that is opened by scanning a code and whose
 * pictures can be added to a message. Most start with openAs, which drops the pocket's token and
 * scans again for a given collection; the second test instead goes on with the token that the
 * first one left. Search, adding, account change, and expired or refused codes, tokens and picture
 * addresses are all observed in the page. Faults belong to the shared services and are cleared
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { dragTo } from '../support/dragTo'
import { enterApplication } from '../support/enterApplication'
import { openPocket, scanCode } from '../support/openPocket'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
// A test that fails halfway never reaches its own reset, and its faults would otherwise reach the
// next one.
beforeEach(() => faults().reset())

const click = (selector: string) => page().locator(selector).click()
const sees = (text: string) => page().waitForSelector(`.pocket-panel ::-p-text(${text})`)
/**
 * Gives the ids in the order of the tiles, as numbers: data-image-id="19" becomes 19. It does not
 * wait, so callers poll it or first wait for something else.
 */
const shownIds = () =>
  page().$$eval('.pocket-tile', (tiles) =>
    tiles.map((tile) => Number((tile as HTMLElement).dataset.imageId)),
  )
const open = () => openPocket(page())
const authorise = (collection: string) => scanCode(page(), inUse.workplace.said, collection)

/** The pocket of somebody who has just scanned its code. */
async function openAs(collection: string): Promise<void> {
  // The token goes before the reload, so that the fresh page finds none and the panel asks for a
  // code.
  await page().evaluate(() => window.api.clearInspirationToken())
  await page().reload()
  await open()
  await authorise(collection)
}

test('pictures are found, brought into a message, and shown with their tips after a restart', async () => {
  await openAs('chinese')
  await page().waitForSelector('.pocket-tile')
  await page().type('.pocket-panel input', '燕麦奶')
  await expect.poll(shownIds).toEqual([19])
  await dragTo(page(), '.pocket-tile', '.app-prompt-input')
  await sees('已添加')
  // The search for the first picture has to be undone before the tile of picture 2 can be clicked.
  await click('.pocket-panel [aria-label=重置]')
  await click('[data-image-id="2"] button')
  await page().waitForSelector('[data-image-id="2"]:focus')
  await page().waitForSelector('.home-inspiration-chip ::-p-text(三只花瓶)')
  // Removes the picture that was dragged in, leaving just the one added by its button.
  await click('[aria-label="移除灵感启发 燕麦奶"]')
  await page().evaluate(() => void (location.hash = '#/events'))
  // Home must really be gone before the new task is begun; otherwise the chip could have survived
  // simply because the page was never left.
  await page().waitForSelector('.home', { hidden: true })
  await chat.newTask()
  await open()
  await page().waitForSelector('[data-image-id="2"].is-added')
  // Two in all: the marked tile of picture 2 and its one chip. A leftover of the removed picture
  // would raise the count.
  expect(await page().$$('.pocket-tile.is-added, .home-inspiration-chip')).toHaveLength(2)

  await chat.chooseCloud()
  await chat.say('看看这张')
  await page().waitForSelector('.user-bubble ::-p-text(【灵感启发】三只花瓶)')
  await inUse.program.quit()
  await start()
  await chat.openTask('看看这张')
  await (await page().waitForSelector('.user-bubble ::-p-text(【灵感启发】三只花瓶)'))!.hover()
  await page().waitForSelector('.hover-card__tips ::-p-text(设计一组“合不来”的器物)')
})

test('another account shows its own pictures, and none are left after signing out', async () => {
  await chat.newTask()
  await open()
  // No code is scanned here: tiles appear because the pocket is still authorised from the test
  // before, through its restart.
  await page().waitForSelector('.pocket-tile')
  await click('.pocket-panel header ::-p-text(切换账号)')
  await authorise('empty')
  // Awaited before the ids are read, because an empty list would also be found while the pictures
  // are still loading.
  await sees('灵感空空')
  expect(await shownIds()).toEqual([])
  await click('#btn-settings')
  await click('#user-menu-logout')
  await page().waitForSelector('.signed-out')
  await enterApplication(page(), inUse.workplace)
  await open()
  // Signing in again is not enough to see pictures: the pocket asks for a new code.
  await sees('扫码')
})

test.each([
  ['expired', '二维码已过期，请刷新'],
  ['consumed', '二维码已被使用，请刷新'],
] as const)('a code that is %s makes way for a new one', async (scanStatus, text) => {
  faults().set({ scanStatus })
  await openAs('english')
  await sees(text)
  // Reset before refreshing, or the new code would be reported with the same status as the old
  // one.
  faults().reset()
  await click('.pocket-panel ::-p-text(刷新二维码)')
  await page().waitForSelector('.pocket-panel [role=alert]', { hidden: true })
  await authorise('english')
  await page().waitForSelector('.pocket-tile')
})

test('a refused token leads to a new code, and the user stays signed in', async () => {
  await openAs('english')
  await page().waitForSelector('.pocket-tile')
  // The refusal shows at the next request of the pocket, which the typed search sets off.
  faults().set({ refusePocketToken: true })
  await page().type('.pocket-panel input', 'oat')
  await sees('扫码')
  // Forgotten in a moment in which the new code is on screen already.
  await expect.poll(() => page().evaluate(() => window.api.getInspirationToken())).toBeNull()
  // The sign-in has a token of its own, which must outlive the loss of the pocket's.
  expect(await page().evaluate(() => window.api.getAuthToken())).toBeTruthy()
  await page().waitForSelector('.home')
})

test('a picture whose address has run out is shown all the same, and one that is gone leaves its place', async () => {
  await openAs('english')
  await page().waitForSelector('.pocket-tile')
  // Makes the given number of picture addresses fail, narrows the list to one tile, and counts the
  // images in it. With 1, a further try succeeds and the count is 1; with 99 the failures outlast
  // the tries, so the tile stays with 0 images.
  const search = async (text: string, expiredAddresses: number) => {
    faults().set({ expiredAddresses })
    await page().type('.pocket-panel input', text)
    await expect.poll(async () => (await shownIds()).length).toBe(1)
    return page().$$eval('.pocket-tile img', (pictures) => pictures.length)
  }
  expect(await search('oat milk', 1)).toBe(1)
  // Typing adds to what the input holds, so the first search has to be cleared before the second.
  await click('.pocket-panel [aria-label=重置]')
  await page().waitForSelector('[data-image-id="1"]')
  expect(await search('terrazzo', 99)).toBe(0)
})
