import type { Page } from 'puppeteer-core'
import { expect, test } from 'vitest'
import { enterApplication } from '../support/enterApplication'
import { createCanvas, openCanvas } from '../support/openCanvas'
import { useProgram } from '../support/useProgram'
import { createPointer } from './createPointer'
import { readBoards } from './readBoards'

const inUse = useProgram({ signedIn: false })
const page = () => inUse.program.page
const click = (name: string) => page().locator(`[data-test=${name}]`).click()
const press = (key: Parameters<Page['keyboard']['press']>[0]) => page().keyboard.press(key)

const { pointOf, drag, leftOfCard } = createPointer(page)

const STAGE = '.vue-flow__node-container'

/** What the backend holds of the open canvas, once it is as expected. */
const expectStored = (part: object) =>
  expect.poll(async () => (await readBoards(page()))[0]).toMatchObject(part)
const stagesOf = async () => {
  const [board] = await readBoards(page())
  return Object.fromEntries(board!.nodes.map(({ content, stage }) => [content, stage]))
}

test('a board is joined, sorted and named, and is as it was left', async () => {
  await page().setViewport({ width: 1800, height: 1000 })
  await enterApplication(page(), inUse.workplace)
  const note = (content: string, position_x: number, position_y: number) => ({
    node_type: 'user_note' as const,
    width: 180,
    content,
    position_x,
    position_y,
  })
  const canvas = await createCanvas(page(), inUse.workplace, [
    note('apple', 120, 260),
    note('pear', 740, 260),
    note('plum', 120, 560),
  ])
  await openCanvas(page(), canvas)
  const { nodes } = (await readBoards(page()))[0]!
  const cardOf = (text: string) =>
    `.vue-flow__node[data-id="${nodes.find(({ content }) => content === text)!.id}"]`

  await click('tool-line')
  const handle = (text: string, side: string) => `${cardOf(text)} .vue-flow__handle-${side}`
  const join = async (from: string, to: string) => drag(await pointOf(from), await pointOf(to))
  await join(handle('apple', 'right'), handle('pear', 'left'))
  // A second try, and a slip.
  await join(handle('apple', 'right'), handle('pear', 'left'))
  await join(handle('apple', 'top'), handle('apple', 'bottom'))
  expect(await page().$$eval('.vue-flow__edge', (all) => all.length)).toBe(1)
  await expectStored({ edgeCount: 1 })

  await click('tool-framework')
  await click('apply-framework')
  const discover = 'double_diamond:discover'
  const define = 'double_diamond:define'
  await expect.poll(stagesOf).toEqual({ apple: discover, pear: define, plum: discover })

  await click('tool-select')
  const grip = await pointOf(cardOf('plum'), { x: 0.5, y: 0.05 })
  await drag(grip, { x: grip.x + 600, y: grip.y + 20 })
  await click('canvas-title')
  await page().waitForSelector('[data-test=canvas-title-field]:focus')
  await page().keyboard.type('Fruit')
  await press('Enter')
  await page().waitForSelector('[data-test=canvas-title]:focus')

  // Left at once: what was done goes out before.
  await page().evaluate(() => ((document.querySelector('.board') as HTMLElement).title = 'kept'))
  const entry = (name: string) => page().locator(`#sidebar ::-p-text(${name})`).click()
  await entry('专家')
  await page().waitForFunction(() => !document.querySelector('.canvas-editor'))
  expect(await stagesOf()).toMatchObject({ plum: define })
  await entry('灵感画布')
  await page().waitForSelector('.board[title=kept]')

  await click('canvas-back')
  await page().locator('.project__cover[aria-label="Fruit"]').click()
  await page().waitForSelector('.canvas-editor[data-ready=true] .board:not([title])')
  expect(await page().$$eval('.vue-flow__node', (all) => all.length)).toBe(7)

  const line = await pointOf('.board-line')
  await page().mouse.click(line.x, line.y)
  await press('Delete')
  await expectStored({ edgeCount: 0 })
  await page()
    .locator(cardOf('plum'))
    .click({ offset: { x: 5, y: 5 } })
  await click('delete-selected')
  await page().waitForSelector('.ui-dialog ::-p-text(选中的 1 个素材)')
  await press('Delete')
  await press('Escape')
  await page().waitForSelector('.ui-dialog', { hidden: true })
  expect(await page().$(cardOf('plum'))).not.toBeNull()
  await click('delete-selected')
  await click('delete-cards-confirm')
  await expect.poll(stagesOf).toEqual({ apple: discover, pear: define })
  await page()
    .locator(cardOf('pear'))
    .click({ offset: { x: 5, y: 5 } })
  await press('Backspace')
  await expect.poll(stagesOf).toEqual({ apple: discover })
})

test('the next account finds no editor of the former one', async () => {
  const entry = (name: string) => page().locator(`#sidebar ::-p-text(${name})`).click()
  await entry('新建任务')
  await enterApplication(page(), inUse.workplace, '13800000002')
  await entry('灵感画布')
  await page().waitForSelector('.new-canvas')
  expect(await page().$('.canvas-editor')).toBeNull()
})

test('a line is kept whose card gets its id while the line is drawn', async () => {
  const note = { node_type: 'user_note' as const, content: 'old', width: 180 }
  const place = { position_x: 0, position_y: 0 }
  await openCanvas(page(), await createCanvas(page(), inUse.workplace, [{ ...note, ...place }]))
  const faults = inUse.workplace.services.faults
  faults.set({ delayMs: 5_000 })
  await click('add-note')
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.type('new')
  await press('Escape')
  const added = '.vue-flow__node[data-id^=temp]'
  const corner = await pointOf(added, { x: 0.05, y: 0.1 })
  await drag(corner, { x: corner.x + 250, y: corner.y + 150 })
  await click('tool-line')
  const from = await pointOf(`${added} .vue-flow__handle-top`)
  const to = await pointOf(`.vue-flow__node:not([data-id^=temp]) .vue-flow__handle-top`)
  const { mouse } = page()
  await mouse.move(from.x, from.y)
  await mouse.down()
  await mouse.move(from.x, from.y - 60, { steps: 3 })
  faults.reset()
  await expect.poll(async () => (await readBoards(page()))[0]!.nodes).toHaveLength(2)
  await mouse.move(to.x, to.y, { steps: 3 })
  await mouse.up()
  await expectStored({ edgeCount: 1 })
})

test('a card that gets its id while it is dragged is stored where it was let go', async () => {
  const canvas = await createCanvas(page(), inUse.workplace, [])
  const places = async () =>
    (await readBoards(page())).find(({ id }) => id === canvas)!.nodes.map((node) => node.position_x)
  await openCanvas(page(), canvas)
  const faults = inUse.workplace.services.faults
  faults.set({ delayMs: 1_500 })
  await click('add-note')
  await page().waitForSelector('textarea.note__text:focus')
  await press('Escape')
  const { x, y } = await pointOf('.note', { x: 0.5, y: 0.1 })
  const { mouse } = page()
  await mouse.move(x, y)
  await mouse.down()
  await mouse.move(x + 100, y + 60, { steps: 4 })
  faults.reset()
  await expect.poll(places).toHaveLength(1)
  const [start] = await places()
  // Its answer is on its way.
  await new Promise((resolve) => setTimeout(resolve, 1_000))
  await mouse.up()
  const shown = await leftOfCard()
  expect(shown).toBeGreaterThan(start!)
  await expect.poll(places).toEqual([shown])
})

test('a stage stays where it was put when the page is left in that moment, and hidden when it was just moved', async () => {
  await openCanvas(page(), await createCanvas(page(), inUse.workplace, []))
  const reload = async () => {
    await page().reload()
    await page().waitForSelector('.canvas-editor[data-ready=true]')
  }
  const placeOf = () => page().$eval(STAGE, (one) => (one as HTMLElement).style.transform)
  await click('tool-framework')
  await click('apply-framework')
  await click('tool-select')
  const before = await placeOf()
  const move = async () => {
    const grip = await pointOf(`${STAGE} header`)
    await drag(grip, { x: grip.x + 60, y: grip.y + 40 })
  }
  await move()
  const place = await placeOf()
  expect(place).not.toBe(before)
  await reload()
  expect(await placeOf()).toBe(place)

  await move()
  for (const name of ['tool-framework', 'toggle-framework'])
    await page().$eval(`[data-test=${name}]`, (button) => (button as HTMLElement).click())
  await new Promise((resolve) => setTimeout(resolve, 1_000))
  await reload()
  expect(await page().$(STAGE)).toBeNull()
})

test.each([
  ['', 0],
  [' from close by', 15],
])('stages out of sight are shown%s when they are switched on, and only then', async (_, steps) => {
  const note = { node_type: 'user_note' as const, content: 'far', position_y: 9_000 }
  const canvas = await createCanvas(page(), inUse.workplace, [{ ...note, position_x: -9_000 }])
  await openCanvas(page(), canvas)
  for (let step = 0; step < steps; step++) await click('zoom-in')
  const view = () =>
    page().$eval('.vue-flow__transformationpane', (pane) => (pane as HTMLElement).style.transform)
  const isSeen = () =>
    page().$eval(`${STAGE} header`, (heading) => {
      const board = document.querySelector('.board')!.getBoundingClientRect()
      const { x, y } = heading.getBoundingClientRect()
      return x > board.left && x < board.right && y > board.top && y < board.bottom
    })
  const far = await view()
  await click('tool-framework')
  await click('apply-framework')
  await expect.poll(isSeen).toBe(true)
  const near = await view()
  expect(near).not.toBe(far)
  for (const name of ['tool-framework', 'toggle-framework', 'toggle-framework'])
    await page().$eval(`[data-test=${name}]`, (button) => (button as HTMLElement).click())
  await page().waitForSelector(STAGE)
  expect(await view()).toBe(near)
})

test('stages that are moved together take all their cards along', async () => {
  const note = { node_type: 'user_note' as const, position_y: 260 }
  const canvas = await createCanvas(page(), inUse.workplace, [
    { ...note, content: 'apple', position_x: 120 },
    { ...note, content: 'pear', position_x: 740 },
  ])
  const places = async () =>
    (await readBoards(page())).find(({ id }) => id === canvas)!.nodes.map((node) => node.position_x)
  await openCanvas(page(), canvas)
  await click('tool-framework')
  await click('apply-framework')
  await click('tool-select')
  const stage = (name: string) => `.vue-flow__node[data-id=stage-container-${name}]`
  await page().keyboard.down('Shift')
  for (const name of ['discover', 'define']) {
    await page().focus(stage(name))
    await press('Enter')
  }
  await page().keyboard.up('Shift')
  const grip = await pointOf(`${stage('discover')} header`)
  await drag(grip, { x: grip.x + 50, y: grip.y })
  await expect.poll(async () => (await places())[0]).toBeGreaterThan(120)
  const [apple, pear] = await places()
  expect(pear! - apple!).toBe(740 - 120)
})

test('a canvas that could not be read is there after another try, whatever was done meanwhile', async () => {
  const card = { node_type: 'user_note' as const, content: 'here', position_x: 0, position_y: 0 }
  const canvas = await createCanvas(page(), inUse.workplace, [card])
  const faults = inUse.workplace.services.faults
  faults.set({ status: { path: '/zobrin/canvas/v1/canvas/get', status: 503, times: 1 } })
  await openCanvas(page(), canvas)
  await click('tool-framework')
  await click('apply-framework')
  await click('tool-select')
  const grip = await pointOf(`${STAGE} header`)
  await drag(grip, { x: grip.x + 60, y: grip.y })
  await click('open-canvas-again')
  await page().waitForSelector('.note ::-p-text(here)')
  expect(await page().$(`[data-test=open-canvas-again], ${STAGE}`)).toBeNull()
})

test('keys act on the card that came last, and the view goes along with them', async () => {
  const note = { node_type: 'user_note' as const, position_y: 0 }
  await openCanvas(
    page(),
    await createCanvas(page(), inUse.workplace, [
      { ...note, content: 'near', position_x: 0 },
      { ...note, content: 'far', position_x: 5000 },
    ]),
  )
  const isSeen = (text: string) =>
    page().$eval(`.note ::-p-text(${text})`, (card) => {
      const board = document.querySelector('.board')!.getBoundingClientRect()
      const { left, right } = card.getBoundingClientRect()
      return left >= board.left && right <= board.right
    })
  const texts = () => page().$$eval('p.note__text', (all) => all.map((one) => one.textContent))

  await press('Tab')
  while (!(await page().$('.vue-flow__node:focus'))) await press('Tab')
  expect([await isSeen('near'), await isSeen('far')]).toEqual([true, false])
  while (!(await page().$('.vue-flow__node:focus ::-p-text(far)'))) await press('Tab')
  expect([await isSeen('near'), await isSeen('far')]).toEqual([false, true])

  await press('Enter')
  await click('add-note')
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.type('new')
  await press('Escape')
  await press('Delete')
  expect(await texts()).toEqual(['near', 'far'])
})

test('under Space a drag moves the view by a card, and under Shift a box on a stage adds cards to those selected', async () => {
  const note = { node_type: 'user_note' as const, width: 180, position_y: 250 }
  const cards = ['one', 'two', 'three'].map((content, index) => ({
    ...note,
    content,
    position_x: 90 + 200 * index,
  }))
  const canvas = await createCanvas(page(), inUse.workplace, cards)
  await openCanvas(page(), canvas)
  await click('tool-framework')
  await click('apply-framework')
  await click('tool-select')
  const cardOf = (text: string) => `.vue-flow__node:not([data-id^=stage]) ::-p-text(${text})`
  const places = () =>
    page().$$eval('.vue-flow__node', (all) =>
      all.map((one) => (one as HTMLElement).style.transform),
    )
  const selected = () =>
    page().$$eval('.card-frame.is-selected', (all) => all.map((one) => one.textContent))

  const before = await places()
  const start = await pointOf(cardOf('one'))
  await page().keyboard.down('Space')
  await drag(start, { x: start.x + 60, y: start.y + 40 })
  await page().keyboard.up('Space')
  const moved = await pointOf(cardOf('one'))
  expect([moved.x - start.x, moved.y - start.y]).toEqual([60, 40])

  await page()
    .locator(cardOf('one'))
    .click({ offset: { x: 5, y: -5 } })
  await page().keyboard.down('Shift')
  const corner = await pointOf(cardOf('two'), { x: 0, y: 0 })
  const end = await pointOf(cardOf('three'), { x: 1, y: 1 })
  await drag({ x: corner.x - 16, y: corner.y - 40 }, { x: end.x + 20, y: end.y + 60 })
  await page().keyboard.up('Shift')
  expect(await selected()).toEqual(['one', 'two', 'three'])
  expect(await places()).toEqual(before)
})

test('keys alone lay stages over a board and take them off', async () => {
  await openCanvas(page(), await createCanvas(page(), inUse.workplace, []))
  const stages = () => page().$$eval('.vue-flow__node', (all) => all.length)
  const openPanel = async () => {
    await page().focus('[data-test=tool-framework]')
    await press('Enter')
    await page().waitForSelector('[data-test=apply-framework]:focus')
  }
  await openPanel()
  await press('Enter')
  await expect.poll(stages).toBe(4)
  await openPanel()
  await press('Tab')
  await press('Space')
  await expect.poll(stages).toBe(0)
  await press('Tab')
  await page().waitForSelector('[data-test=tool-framework]:focus')
  expect(await page().$('[data-test=apply-framework]')).toBeNull()
})

test('in narrow windows, as with large text, the board keeps half of the width', async () => {
  const widthOf = async (selector: string) =>
    (await (await page().$(selector))!.boundingBox())?.width ?? 0
  const sidebar = () => widthOf('#sidebar')
  await page().setViewport({ width: 960, height: 600 })
  await expect.poll(() => widthOf('.canvas-chat')).toBeLessThan(350)
  expect(await widthOf('.canvas-editor__board')).toBeGreaterThanOrEqual(348)
  await page().setViewport({ width: 733, height: 467 })
  await expect.poll(sidebar).toBe(0)
  await expect.poll(() => widthOf('.canvas-editor__board')).toBeGreaterThan(360)
  await page().setViewport({ width: 1440, height: 900 })
  await expect.poll(sidebar).toBeGreaterThan(200)
  await expect.poll(() => widthOf('.canvas-chat')).toBe(380)
})
