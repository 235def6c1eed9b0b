/*
 * Puts notes, pictures and cards on a canvas through the real page, then reloads or reopens it to
 * see what was kept. The helpers at the top read the board as sorted lists of texts, so the checks
 * do not depend on the order of its elements. Most of the later tests make the backend slow or
 * unwilling through the shared faults, or leave the page at an awkward moment. Program, account
 * and picture folder are shared, while the faults are reset before each test.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { CARD_DRAG_TYPE } from '../../src/renderer/canvasData/chat/types'
import { dragTo } from '../support/dragTo'
import { enterApplication } from '../support/enterApplication'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { openPocket, scanCode } from '../support/openPocket'
import { pasteInto } from '../support/pasteInto'
import { useProgram } from '../support/useProgram'

const inUse = useProgram({ signedIn: false })
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults

const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
const folder = mkdtempSync(path.join(tmpdir(), 'crv-pictures-'))
/**
 * Without a size the file is a real picture. With one it is that many zero bytes, good enough for
 * a check of the size: 11e6 lies above the limit of 10 MB. A name that is used twice overwrites
 * the earlier file.
 */
function pictureFile(name: string, bytes?: number): string {
  const file = path.join(folder, name)
  writeFileSync(file, bytes ? Buffer.alloc(bytes) : Buffer.from(PIXEL, 'base64'))
  return file
}

const click = (selector: string) => page().locator(selector).click()
const sees = (text: string) => page().waitForSelector(`::-p-text(${text})`)
/**
 * Trimming and sorting happen in the page, so lists to compare with must be sorted as well, and
 * blanks around a text go unnoticed.
 */
const textsOf = (selector: string) =>
  page().$$eval(selector, (all) => all.map((one) => one.textContent.trim()).toSorted())
const notes = () => textsOf('p.note__text:not([aria-hidden])')
const captions = () => textsOf('.image-card footer')
/**
 * Resolves when the input has the files, which is before the board has stored them.
 */
const pick = async (...files: string[]) =>
  (await page().$('.tool-bar input[type=file]'))!.uploadFile(...files)
/** The board shows a picked file only after a moment. */
const isStored = () =>
  page().waitForFunction(
    () =>
      document.querySelector('.vue-flow__node') &&
      !document.querySelector('.vue-flow__node:not([data-id^="1"])'),
  )

async function openNew(): Promise<number> {
  // The void keeps the assignment from returning its value to the test.
  await page().evaluate(() => void (location.hash = '/canvas'))
  await click('.new-canvas')
  await page().waitForSelector('.canvas-editor[data-ready=true]')
  // The id is the last part of the address, so "#/canvas/12" gives 12. It is read after the editor
  // is ready.
  return page().evaluate(() => Number(location.hash.split('/').at(-1)))
}

/** As the list opens it: from what is stored. */
async function openAgain(id: number): Promise<void> {
  // Needs an open editor, because the way to the list is the editor's own back button.
  await click('[data-test=canvas-back]')
  await click(`[data-id="${id}"] .project__cover`)
  await page().waitForSelector('.canvas-editor[data-ready=true]')
}

beforeAll(async () => {
  // The tests point at fixed places such as (1000, 1100) and (700, 900), which must lie inside the
  // window.
  await page().setViewport({ width: 1800, height: 1200 })
  await enterApplication(page(), inUse.workplace)
})
// Done before a test and not after it, so faults left by a test that failed halfway cannot reach
// the next one.
beforeEach(() => faults().reset())

test('whatever is put on a canvas, typed and named there is on it when it is opened again', async () => {
  const id = await openNew()
  await click('[data-test=add-note]')
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.type('Who reads here?\n<b>Ten</b> minutes')
  // Of these three files one reaches the board. The text file and the one that is too large are
  // missing from the captions expected below.
  await pick(pictureFile('wall.png'), pictureFile('notes.txt'), pictureFile('huge.png', 11e6))
  await sees('图片「huge.png」超过 10MB')
  // Leaves the note, so that what is pasted next becomes cards of its own and not words in that
  // note.
  await page().mouse.click(1000, 1100)
  await pasteInto(page(), { text: ' Light from the west ', pictures: ['screen.png'] })

  await openPocket(page())
  await scanCode(page(), inUse.workplace.said, 'english')
  await dragTo(page(), '.pocket-tile[data-image-id="3"]', '.canvas-editor__board')
  // The pocket is closed only when its tile is marked as added, which shows that the drop has
  // arrived.
  await page().waitForSelector('.pocket-tile.is-added[data-image-id="3"]')
  await click('.pocket-panel [aria-label=关闭]')

  const card = {
    kind: 'question',
    title: 'How might we?',
    content: 'Ask **them**',
    sourceImages: [],
  }
  await page().$eval(
    '.canvas-editor__board',
    (board, type, text) => {
      // A DataTransfer cannot be passed into the page, so it is built there from the type and the
      // text. The drop is dispatched alone, without the drag that would come before it.
      const dataTransfer = new DataTransfer()
      dataTransfer.setData(type, text)
      const init = { dataTransfer, clientX: 700, clientY: 900, bubbles: true, cancelable: true }
      board.dispatchEvent(new DragEvent('drop', init))
    },
    CARD_DRAG_TYPE,
    JSON.stringify(card),
  )
  await sees('已添加到画布')

  // Its middle lies under the cards that came after it.
  await page()
    .locator('button[title="wall.png"]')
    .click({ offset: { x: 8, y: 8 } })
  await page().keyboard.type('The low wall')
  await page().keyboard.press('Enter')
  // The caption of the picture from the pocket is not known beforehand. It is found by leaving out
  // the two known pictures and the bare word 灵感, so the poll goes on while the card has no more
  // than that.
  const findPocketCaption = async () =>
    (await captions()).find((text) => !/wall|screen|^灵感$/.test(text))
  await expect.poll(findPocketCaption).toBeDefined()
  const pocketCaption = (await findPocketCaption())!
  await page().hover(`.image-card:has([title="${pocketCaption}"]) .image-card__area`)
  const details = (await page().waitForSelector('.picture-detail'))!
  const chat = (await page().$('.canvas-chat'))!
  const [shown, beside] = [(await details.boundingBox())!, (await chat.boundingBox())!]
  // The right edge of the details must end before the chat begins: 900 + 300 = 1200 would need a
  // chat that starts beyond 1200.
  expect(shown.x + shown.width).toBeLessThan(beside.x)
  // The pointer has to leave the picture for its details to close.
  await chat.hover()
  await page().waitForSelector('.picture-detail', { hidden: true })
  const expected = ['The low wall', pocketCaption, 'screen.png'].toSorted()
  // The captions are settled before the canvas is left, so the reopened one can be compared with
  // the same list.
  await expect.poll(captions).toEqual(expected)

  await openAgain(id)
  expect(await captions()).toEqual(expected)
  expect(await notes()).toEqual(['Light from the west', 'Who reads here?\n<b>Ten</b> minutes'])
  // Title and content are separate elements whose texts join without a blank. The asterisks are
  // gone because the content is drawn as Markdown.
  expect(await textsOf('.ai-card__body')).toEqual(['How might we?Ask them'])
  await expect.poll(() => textsOf('.image-card__area.is-loaded')).toHaveLength(3)
})

test('what is pasted again hides nothing, and a format that boards do not take is told', async () => {
  await openNew()
  for (const text of ['one', 'two', 'three']) await pasteInto(page(), { text })
  const places = await page().$$eval('.vue-flow__node', (all) =>
    all.map((card) => (card as HTMLElement).style.transform),
  )
  // The transform holds a card's position, so three different ones mean that no card lies exactly
  // on another.
  expect(new Set(places).size).toBe(3)
  await page().evaluate(() => {
    const clipboardData = new DataTransfer()
    clipboardData.items.add(new File(['GIF89a'], 'wave.gif', { type: 'image/gif' }))
    const init = { clipboardData, bubbles: true, cancelable: true }
    document.body.dispatchEvent(new ClipboardEvent('paste', init))
  })
  await sees('仅支持 JPG')
})

test('words typed while a slow backend stores the note stay, and so does the place in them', async () => {
  const id = await openNew()
  faults().set({ delayMs: 700 })
  await click('[data-test=add-note]')
  await page().waitForSelector('textarea.note__text:focus')
  // 33 characters at 60 ms take about two seconds, so the reply that is delayed by 700 ms comes in
  // the middle of the typing. Were the caret to jump then, the words would come out in another
  // order.
  await page().keyboard.type('One two three four five six seven', { delay: 60 })
  // Ends the editing, after which the text stands in the paragraph that notes() reads.
  await page().keyboard.press('Escape')
  await isStored()
  expect(await notes()).toEqual(['One two three four five six seven'])
  faults().reset()
  await openAgain(id)
  expect(await notes()).toEqual(['One two three four five six seven'])
})

test('a card keeps the size and place that pulling its corner gave it', async () => {
  const id = await openNew()
  await pasteInto(page(), { text: 'Pull me' })
  await isStored()
  // A click near the edge selects the note, and its corner grips are there to be taken.
  await page()
    .locator('.note')
    .click({ offset: { x: 4, y: 4 } })
  const grip = (await (await page().waitForSelector('[data-corner=tl]'))!.boundingBox())!
  await page().mouse.move(grip.x + 5, grip.y + 5)
  await page().mouse.down()
  // From 5 pixels inside the grip the pointer goes 100 to the left and 60 up, in five moves, as a
  // hand would pull it.
  await page().mouse.move(grip.x - 95, grip.y - 55, { steps: 5 })
  await page().mouse.up()
  const place = () =>
    page().$eval('.vue-flow__node', (node) => {
      const { width, height } = node.getBoundingClientRect()
      // Pulling the top left corner changes the position as well as the size, so both are compared
      // after reopening.
      return [Math.round(width), Math.round(height), (node as HTMLElement).style.transform]
    })
  const pulled = await place()
  expect(pulled[0]).toBe(280)
  await openAgain(id)
  expect(await place()).toEqual(pulled)
})

test('selected cards are handed to the chat, each once', async () => {
  await openNew()
  await pasteInto(page(), { text: 'For the agent', pictures: ['for-the-agent.png'] })
  await isStored()
  await page().keyboard.press('Escape')
  // Shift stays down over both clicks, so that the second card joins the first in the selection.
  await page().keyboard.down('Shift')
  await page()
    .locator('.note')
    .click({ offset: { x: 4, y: 4 } })
  await page()
    .locator('.image-card')
    .click({ offset: { x: 40, y: 40 } })
  await page().keyboard.up('Shift')
  await click('[data-test=add-to-chat]')
  // Pressed twice on purpose: two cards must give two chips, not four.
  await click('[data-test=add-to-chat]')
  await expect
    .poll(() => page().$$eval('.canvas-chat .qf-chip--attachment', (all) => all.length))
    .toBe(2)
})

test('pictures whose addresses have run out are shown, and one that is gone says so', async () => {
  const id = await openNew()
  faults().set({ expiredAddresses: 1 })
  await pick(pictureFile('old.png'))
  await isStored()
  // After the reload the page has to get the picture from its stored address and cannot show the
  // file it was given.
  await page().reload()
  await page().waitForSelector('.image-card__area.is-loaded')
  expect(await captions()).toEqual(['old.png'])

  const token = await page().evaluate(() => window.api.getAuthToken())
  const { origin } = inUse.workplace.services
  // The card is made by a direct request with the user's own token, because its address has to
  // name a picture that the storage does not have.
  await fetch(`${origin}/zobrin/canvas/v1/node/create`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: token },
    body: JSON.stringify({
      canvas_id: id,
      node_type: 'image',
      title: 'gone',
      image_url: `${origin}/storage/none.png`,
      position_x: 300,
      position_y: 0,
    }),
  })
  // The board may still be opening: that keeps nobody from going back.
  await openAgain(id)
  await sees('加载失败')
})

test('pictures are kept when the page is left in the moment in which they were picked', async () => {
  await openNew()
  const names = Array.from({ length: 20 }, (_, index) => `${index}.png`)
  // The wait begins before the files are picked. Begun later, it could miss the reload and never
  // end.
  const left = page().waitForNavigation()
  // The timeout puts the reload behind the handlers of the same event. The page thus gets the time
  // of those handlers and little more to keep twenty files.
  await page().evaluate(() => addEventListener('change', () => setTimeout(() => location.reload())))
  await pick(...names.map((name) => pictureFile(name)))
  await left
  // Both lists are sorted as text, where "10.png" comes before "2.png".
  await expect.poll(captions).toEqual(names.toSorted())
})

test('a large picture is kept when the page is left in the moment in which it was pasted', async () => {
  // It takes a few to lose one.
  for (const name of ['1.png', '2.png', '3.png', '4.png']) {
    await openNew()
    const left = page().waitForNavigation()
    await page().evaluate(() =>
      addEventListener('paste', () => setTimeout(() => location.reload())),
    )
    // 9e6 bytes stay below the limit of 10 MB, so the picture is taken, yet are many to write
    // before the page goes.
    await pasteInto(page(), { pictures: [name], bytes: 9e6 })
    await left
    await expect.poll(captions).toEqual([name])
  }
})

test('what is done is still kept after the browser has closed the data base', async () => {
  await openNew()
  const client = await page().createCDPSession()
  const origin = await page().evaluate(() => location.origin)
  // Removes the data base under the open page, which then holds a connection that no longer works.
  await client.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' })
  await client.detach()
  // With the backend refusing, the note can survive the reload only if the browser has kept it.
  faults().set({ status: { path: '/zobrin/canvas/v1/node', status: 503, times: 1_000 } })
  await pasteInto(page(), { text: 'kept' })
  // The count of faults goes down as they are used, so a number below 1000 shows that the page has
  // tried to store the note.
  await expect.poll(() => faults().current.status!.times).toBeLessThan(1_000)
  await page().reload()
  await sees('kept')
})

test('a picture that the storage refuses for good leaves the board, and its user learns why', async () => {
  await openNew()
  const refuse = (status: number) =>
    faults().set({ status: { path: '/storage', status, times: 1_000 } })
  // A 503 may pass, so the picture has to stay, even over a reload. The 413 set further down is
  // final and has to remove it.
  refuse(503)
  await pasteInto(page(), { pictures: ['large.png'] })
  await expect.poll(() => faults().current.status!.times).toBeLessThan(1_000)
  await page().reload()
  await expect.poll(captions).toEqual(['large.png'])
  refuse(413)
  await sees('图片「large.png」无法保存，已从画布移除：HTTP 413')
  // Read once without polling, since the message says that the picture has already gone.
  expect(await captions()).toEqual([])
  await page().reload()
  await page().waitForSelector('.canvas-editor[data-ready=true]')
  // The second look after a reload shows that the removal was kept too and was not merely drawn.
  expect(await captions()).toEqual([])
})

test('words that are being typed count when the page is left', async () => {
  await openNew()
  await click('[data-test=add-note]')
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.type('half a thought')
  // Nothing ends the editing first, so the words are still in an open field when the page goes.
  await page().reload()
  await sees('half a thought')
  await click('[data-test=canvas-title]')
  await page().waitForSelector('[data-test=canvas-title-field]:focus')
  await page().keyboard.type('half a name')
  await page().reload()
  await sees('half a name')
})

test('a picked file may be deleted while it waits for its upload', async () => {
  await openNew()
  faults().set({ status: { path: '/zobrin/scrivell', status: 503, times: 1_000 } })
  const file = pictureFile('gone.png')
  await pick(file)
  // Looks into the page's own data base until a key names a picture. Deleting the file before that
  // would take away the only copy.
  await page().waitForFunction(async () => {
    const opening = indexedDB.open('canvas-changes')
    await new Promise((resolve) => (opening.onsuccess = resolve))
    const kept = opening.result.transaction('changes').objectStore('changes').getAllKeys()
    await new Promise((resolve) => (kept.onsuccess = resolve))
    // The function runs again and again while it waits, so it closes what it has opened each time.
    opening.result.close()
    return String(kept.result).includes('pictures:')
  })
  // The file goes before the uploads are let through, so what is uploaded must come from the copy
  // in the browser.
  rmSync(file)
  faults().reset()
  await isStored()
  await page().reload()
  await page().waitForSelector('.image-card__area.is-loaded')
})

test('all cards of a sample board are drawn in English too', async () => {
  // The setting is read when the page loads, hence the reload below. Nothing here sets it back, so
  // a test that expects Chinese words belongs before this one.
  await page().evaluate(() => localStorage.setItem('qf_settings', '{"language":"en-US"}'))
  const id = await layOutCanvas(page(), inUse.workplace, { language: 'en' })
  await openCanvas(page(), id)
  await page().reload()
  await page().waitForSelector('.canvas-editor[data-ready=true]')
  for (const text of ['Expert review', 'Insight', 'Develop', 'Inspiration Pocket']) await sees(text)
})
