/*
 * Checks cards whose stored record changes while somebody works on them: a new note that is
 * dragged right after typing, and a note that was deleted elsewhere but is still being written on.
 * The tests act on the page with mouse and keys, change the backend directly through
 * `postToCanvases`, and poll `readBoards` until the stored canvas agrees with what was done.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { CanvasNode } from '../../src/renderer/canvasData/records'
import { createCanvas, openCanvas, postToCanvases } from '../support/openCanvas'
import { useProgram } from '../support/useProgram'
import { createPointer } from './createPointer'
import { readBoards } from './readBoards'

const inUse = useProgram()
const page = () => inUse.program.page
const { pointOf, leftOfCard } = createPointer(page)

test('a new card that is moved right after its text was typed lies where it was let go', async () => {
  const canvas = await createCanvas(page(), inUse.workplace, [])
  const places = async () =>
    (await readBoards(page())).find(({ id }) => id === canvas)!.nodes.map((node) => node.position_x)
  await openCanvas(page(), canvas)
  await page().locator('[data-test=add-note]').click()
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.type('new')
  await expect.poll(places).toHaveLength(1)
  // Its stored id has come, and waits for the end of the typing.
  await wait(500)
  const { mouse } = page()
  // Grips the note near its upper edge, 5% down: a note 180 by 100 at (10, 20) is taken at (100,
  // 25).
  const edge = await pointOf('.note', { x: 0.5, y: 0.05 })
  await mouse.move(edge.x, edge.y)
  await mouse.down()
  // The press ends the typing, and the pause lets the waiting id take effect while the button is
  // down. The drag then has to survive that change.
  await wait(100)
  await mouse.move(edge.x + 200, edge.y, { steps: 4 })
  await mouse.up()
  // Read from the card's own transform, which is in the board's units, so it can be compared with
  // `position_x` without regard to zoom.
  const shown = await leftOfCard()
  await expect.poll(places).toEqual([shown])
})

test('what is written on cards that were deleted elsewhere is there afterwards', async () => {
  const place = { position_x: 0, position_y: 0 }
  const canvas = await createCanvas(page(), inUse.workplace, [
    { node_type: 'user_note', content: 'old', width: 180, ...place },
    { node_type: 'user_note', content: 'other', width: 180, ...place, position_y: 300 },
  ])
  const stored = async () => (await readBoards(page())).find(({ id }) => id === canvas)!
  const { nodes } = await stored()
  // Relies on the notes being stored in the order they were created: "old" first, then "other".
  const [{ id: node_id }, { id: other }] = nodes as [CanvasNode, CanvasNode]
  await postToCanvases(page(), inUse.workplace, 'edge/create', {
    canvas_id: canvas,
    source_node_id: other,
    target_node_id: node_id,
  })
  await openCanvas(page(), canvas)
  await page().locator('.note__text ::-p-text(old)').click()
  await page().waitForSelector('textarea.note__text:focus')
  // Deleted past the page, which still has the note open with its text field focused.
  await postToCanvases(page(), inUse.workplace, 'node/delete', { canvas_id: canvas, node_id })
  await page().keyboard.press('End')
  await page().keyboard.type(' and new')
  // The written note is stored again and now stands last, which is why the order differs from the
  // beginning.
  await expect.poll(async () => (await stored()).texts).toEqual(['other', 'old and new'])
  // The edge ended at the deleted note, so it too has to be there again, leading to the restored
  // one.
  await expect.poll(async () => (await stored()).edgeCount).toBe(1)
  // Leaves the note and opens it again, so that the second text is written on a card that has
  // already been restored once. It must neither appear twice nor double its edge.
  await page().keyboard.press('Escape')
  await page().keyboard.press('Escape')
  await page().locator('.note__text ::-p-text(old)').click()
  await page().waitForSelector('textarea.note__text:focus')
  await page().keyboard.press('End')
  await page().keyboard.type(', still')
  await expect.poll(async () => (await stored()).texts).toEqual(['other', 'old and new, still'])
  expect((await stored()).edgeCount).toBe(1)
})
