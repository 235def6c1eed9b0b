/*
 * Drives a conversation that is organized into a canvas again after a try has failed or was
 * stopped, and counts the cards that hold a certain word. A fault strikes one request and the
 * toast proves that it did. The next try must then leave the word on exactly one card.
 */
import { expect, test } from 'vitest'
import { CARD, useOrganizing } from './useOrganizing'

const { inUse, chat, page, boards, organize, toast, begin } = useOrganizing()
const failOnce = (request: string) =>
  inUse.workplace.services.faults.set({
    status: { path: `/zobrin/canvas/v1/${request}`, status: 503, times: 1 },
  })
/** How many cards of the newest canvas speak of it. */
const countOf = async (word: string) =>
  (await boards())[0]!.texts.filter((text) => text.includes(word)).length

test('what a try that failed or was stopped was to add to a canvas comes with the next one, once', async () => {
  await begin('cloud', 'Students like a long library.')
  await organize()
  await page().waitForSelector(CARD)

  await chat.say('Teachers like a short one.')
  await chat.shows(/long/, /organize/, /short/)
  failOnce('node/batch_create')
  await organize()
  await toast('Organize failed')
  await page().reload()
  await organize()
  await expect.poll(() => countOf('short')).toBe(1)
  await page().waitForSelector(CARD)

  await chat.say('Cooks like a warm one.')
  await chat.say('/play nextPlan:slow:60000')
  await organize()
  await page().waitForSelector('[data-turn-id]:last-of-type ::-p-text(Thinking)')
  await chat.stop()
  await organize()
  await expect.poll(() => countOf('warm')).toBe(1)
  // Both older words are counted again, since a second addition of the same content would show
  // here as 2.
  expect([await countOf('long'), await countOf('short')]).toEqual([1, 1])
})

test.each(['project/create', 'node/batch_create'])(
  'a first try that fails at %s leaves no canvas beside the next one',
  async (request) => {
    const before = (await boards()).length
    // The name of the request is part of the message, so each of the two runs can find its own
    // card on the newest canvas.
    await begin('local', `Students like a library with ${request}.`)
    failOnce(request)
    await organize()
    await toast('Organize failed')
    await organize()
    await page().waitForSelector(CARD)
    expect(await boards()).toHaveLength(before + 1)
    expect(await countOf(request)).toBe(1)
  },
)
