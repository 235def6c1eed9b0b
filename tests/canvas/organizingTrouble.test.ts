/*
 * Covers what can go wrong between the click that organizes and the finished canvas: bad plans, a
 * stop, services that fail, a reload, a change of account and a killed program. A test steers the
 * plan with a "/play nextPlan" message, or the services with a fault, and then reads the boards
 * from the backend. Boards come newest first, so the first is the one just made, and the number of
 * the others is held against the count taken at the start.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { enterApplication } from '../support/enterApplication'
import { CARD, useOrganizing } from './useOrganizing'

const { inUse, chat, start, page, boards, organize, toast, begin } = useOrganizing()
/** What the agent never heard of, nobody goes on with. */
const agentPlans = () => page().waitForSelector('[data-turn-id]:last-of-type ::-p-text(Thinking)')

test('plans that are broken, empty or too late are told, and the next good one is taken', async () => {
  await begin('local', 'Students like a quiet library.')
  for (const [form, text] of [
    ['broken', 'not valid JSON'],
    ['empty', 'There is no research content'],
    ['late:4000', 'was not found'],
  ]) {
    await chat.say(`/play nextPlan:${form}`)
    await organize()
    await toast(text!)
  }
  // None of the three refused plans may have left a canvas behind, not even one without cards.
  expect(await boards()).toEqual([])
  await chat.say('Teachers need a blackboard. /play nextPlan:late')
  await organize()
  await page().waitForSelector(CARD)
  await chat.say('/play nextPlan:fenced')
  await chat.say('They write on it every morning.')
  await organize()
  await expect.poll(async () => (await boards())[0]!.texts.join()).toContain('every morning')
  // The second plan has to add to the canvas of the first instead of making another.
  expect(await boards()).toHaveLength(1)
})

test('a user who stops it, or whose agent is away, has no canvas and can try again', async () => {
  const before = await boards()
  await begin('cloud', 'Students like a tall library.')
  await chat.say('/play nextPlan:slow:60000')
  await organize()
  await agentPlans()
  await chat.stop()
  // The class [^] matches line breaks too, so Cancelled may stand some lines below the request in
  // the same turn.
  await chat.shows(/tall/, /nextPlan/, /organize[^]*Cancelled/)
  const { faults } = inUse.workplace.services
  faults.set({ status: { path: '/agents', status: 503, times: 99 } })
  await organize()
  await toast('Organize failed')
  faults.reset()
  // Whole boards are compared and not just their number, so a card added to an older canvas would
  // be noticed as well.
  expect(await boards()).toEqual(before)
  await chat.shows(/tall/, /nextPlan/, /organize/)
  await organize()
  await page().waitForSelector(CARD)
})

test('what is said while a canvas is being made goes out afterwards', async () => {
  await begin('cloud', 'Students like a green library.')
  await chat.say('/play nextPlan:late:700')
  await organize()
  await page().waitForSelector('.canvas-jump-card[aria-busy=true]')
  // The delay keeps the canvas in the making while the next message is typed, so that message has
  // to wait among the pending ones.
  inUse.workplace.services.faults.set({ delayMs: 2000 })
  await chat.say('And a blue one.')
  await page().waitForSelector('.pending-messages ::-p-text(blue)')
  inUse.workplace.services.faults.reset()
  await page().waitForSelector(CARD)
  await chat.shows(/green/, /nextPlan/, /organize/, /blue/)
  const [board] = await boards()
  // The lookahead refuses a green that has a blue anywhere after it, so the message that waited
  // must not have slipped into the canvas.
  expect(board!.texts.join()).toMatch(/green(?![^]*blue)/)
})

test.each(['local', 'cloud'] as const)(
  'a page that is loaded anew goes on with the canvas of a %s task, once',
  async (place) => {
    const before = (await boards()).length
    await begin(place, `Students like a ${place} library.`)
    await chat.say('/play nextPlan:slow:3000')
    await organize()
    await agentPlans()
    await page().reload()
    await page().waitForSelector(CARD)
    // The canvas is finished by now. Were it taken up once more after this reload, another board
    // would be counted among the others.
    await page().reload()
    await page().waitForSelector(CARD)
    const [board, ...others] = await boards()
    expect(board!.texts.join()).toContain(`${place} library`)
    expect(others).toHaveLength(before)
  },
)

test('a conversation finds its canvas when a crash took the last seconds of page storage', async () => {
  await begin('cloud', 'Students like a warm library.')
  await organize()
  await page().waitForSelector(CARD)
  await page().evaluate(() => {
    // Object.keys returns a finished array, so removing entries inside the loop skips none of
    // them.
    for (const key of Object.keys(localStorage))
      if (key.startsWith('corvale:chat-canvas')) localStorage.removeItem(key)
  })
  await page().reload()
  await page().waitForSelector(CARD)
  await organize()
  await toast('There is no new content')
})

test('an account that left meanwhile finds its canvas made when it comes back', async () => {
  const before = (await boards()).length
  await begin('cloud', 'Students like a round library.')
  await chat.say('/play nextPlan:slow:3000')
  await organize()
  await agentPlans()
  await enterApplication(page(), inUse.workplace, '13800000002')
  expect(await boards()).toEqual([])
  await enterApplication(page(), inUse.workplace)
  await chat.openTask('Students like a round')
  await page().waitForSelector(CARD)
  expect(await boards()).toHaveLength(before + 1)
})

test('a canvas is whole, and there once, whenever the program was killed while it was made', async () => {
  const before = (await boards()).length
  const { faults } = inUse.workplace.services
  // The slow case dies 500 ms into a plan that takes 3000. The other two die while requests are
  // held up by 500 ms each, at moments just past one and two such delays.
  const moments = [
    { colour: 'red', slow: true, afterMs: 500 },
    { colour: 'white', slow: false, afterMs: 600 },
    { colour: 'black', slow: false, afterMs: 1100 },
  ]
  for (const [index, { colour, slow, afterMs }] of moments.entries()) {
    await begin('cloud', `Students like a ${colour} library. Teachers like a ${colour} library.`)
    if (slow) await chat.say('/play nextPlan:slow:3000')
    await organize()
    if (slow) await agentPlans()
    else {
      await page().waitForSelector('[data-turn-id] ::-p-text(organize this)')
      faults.set({ delayMs: 500 })
      await page().waitForSelector('.canvas-jump-card[aria-busy=true]')
    }
    await wait(afterMs)
    // SIGKILL cannot be caught, so the program gets no chance to save anything on its way out.
    process.kill(inUse.program.processId, 'SIGKILL')
    await inUse.program.exited
    faults.reset()
    await start()
    await chat.openTask(`Students like a ${colour}`)
    await page().waitForSelector(CARD)
    const [board, ...others] = await boards()
    expect(board!.texts.join()).toContain(`${colour} library`)
    expect(board!.edgeCount).toBe(1)
    // Each round leaves one canvas. In the third, with index 2, two from this test are older, so
    // before + 2 others are expected.
    expect(others).toHaveLength(before + index)
  }
})
