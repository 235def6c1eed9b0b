/*
 * Checks how a conversation is laid out as a canvas, grown by later messages, and replaced once
 * its canvas is deleted. `begin` opens a conversation with a first message, `organize` asks for
 * the canvas, and `CARD` is the element in the chat that leads to it. Tests compare what `boards`
 * reads from storage before and after a step, with the canvas at hand taken from the front of the
 * list.
 */
import { expect, test } from 'vitest'
import { CARD, useOrganizing } from './useOrganizing'

const { chat, page, boards, organize, toast, begin } = useOrganizing()

test('a plan that an agent writes unasked is laid out once', async () => {
  await begin('cloud', 'Visitors need a map.')
  await chat.say('/play canvasPlan')
  await page().waitForSelector(CARD)
  const [board] = await boards()
  expect(board!.texts.join()).toContain('need a map')
  // Finds the plan's file name in the conversation, such as `canvas-plan-17-play.json`, to have
  // the agent read that same file.
  const plan = (await chat.turns()).join().match(/canvas-plan-\d+-play\.json/)![0]
  await chat.say(`Read artifacts/${plan}`)
  await chat.shows(/map/, /canvasPlan/, /reads:[^]*need a map/)
  await page().waitForSelector(CARD)
  // Reading the file brings the plan's text into the chat a second time. The whole board must be
  // unchanged, so nothing was laid out again.
  expect((await boards())[0]).toEqual(board)
})

test('whoever comes back to a canvas sees what was added to it meanwhile, or the board as it was left', async () => {
  const entry = (name: string) => page().locator(`#sidebar ::-p-text(${name})`).click()
  const showsCard = (text: string) => page().waitForSelector(`.vue-flow__node ::-p-text(${text})`)
  await begin('cloud', 'Seats face the window.')
  await organize()
  await page().locator(CARD).click()
  await showsCard('Seats')
  await chat.openTask('Seats face')
  await chat.say('Lamps stand on the floor.')
  await chat.shows(/Seats/, /organize/, /Lamps/)
  // The canvas grows while the chat is in front, so the new card has to be there when the canvas
  // is opened again.
  await organize()
  await chat.shows(/Seats/, /organize/, /Lamps/, /organize[^]*arrow_forward/)
  await entry('Inspiration canvas')
  await showsCard('Lamps')

  // A mark on the element itself, which no data holds. It is found again below if the very same
  // board comes back, and would be missing from one that was built anew.
  await page().$eval('.board', (board) => ((board as HTMLElement).title = 'kept'))
  await entry('Skills')
  // Waits until the canvas has really left the page, or the mark would be found without any
  // return.
  await page().waitForFunction(() => !document.querySelector('.canvas-editor'))
  await entry('Inspiration canvas')
  await page().waitForSelector('.board[title=kept]')
})

test.each(['local', 'cloud'] as const)(
  'a %s conversation becomes a canvas, grows it, and gets a new one when that was deleted',
  async (place) => {
    // Counted at the start, as canvases from earlier tests are in the list too.
    const before = (await boards()).length
    await begin(place, `Students find the ${place} library too quiet.`)
    await chat.say('/play artifact')
    await chat.shows(/quiet/, /poster\.svg/)
    await organize()
    await page().waitForSelector(CARD)
    const [first] = await boards()
    expect(first).toMatchObject({ title: expect.stringContaining('Students'), edgeCount: 1 })
    expect(first!.texts).toContainEqual(expect.stringMatching(/Students[^]*too quiet/))
    // The drawing is in the agent's workspace, and on the canvas as a picture that anybody can open.
    const stored = await fetch(first!.pictures[0]!)
    expect([stored.status, stored.headers.get('content-type')]).toEqual([200, 'image/png'])

    await organize()
    await toast('There is no new content')
    await chat.say('Teachers meet there in the morning.')
    await chat.shows(/quiet/, /poster/, /organize/, /Teachers/)
    await organize()
    await chat.shows(/quiet/, /poster/, /organize/, /Teachers/, /organize[^]*arrow_forward/)
    const [grown] = await boards()
    expect(grown!.id).toBe(first!.id)
    // What was on the canvas keeps its place at the front, so everything behind that length is
    // new.
    expect(grown!.texts.slice(0, first!.texts.length)).toEqual(first!.texts)
    // The new texts must hold the later message without "quiet" anywhere after it, which would
    // mean that the first message was laid out again.
    expect(grown!.texts.slice(first!.texts.length).join()).toMatch(/Teachers(?![^]*quiet)/)

    // Deletes the canvas through the backend, so the chat still has a card that leads to it.
    await page().evaluate(async (id) => {
      const { apiUrl } = await window.api.getAppConfig()
      await window.api.httpRequest({
        url: `${apiUrl}/canvas/v1/project/delete`,
        method: 'POST',
        headers: {
          Authorization: await window.api.getAuthToken(),
          'Content-Type': 'application/json',
        },
        body: JSON.stringify({ id }),
      })
    }, first!.id)
    await page().locator(CARD).click()
    await toast('The canvas does not exist')
    await organize()
    // The deleted canvas no longer counts, so one more than at the start means that a single new
    // one was made.
    await expect.poll(async () => (await boards()).length).toBe(before + 1)
    const [anew] = await boards()
    expect(anew!.id).not.toBe(first!.id)
    // The new canvas takes in the whole conversation, not just what came since the last one. In
    // its texts the later message stands ahead of the first.
    await expect.poll(async () => (await boards())[0]!.texts.join()).toMatch(/Teachers[^]*quiet/)
  },
)
