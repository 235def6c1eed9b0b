/*
 * Drives a canvas conversation in the running program, with its agent in the cloud or local, and
 * checks what becomes of it when the sandbox is cleared, the conversation is rebuilt or the
 * program restarts. Each test goes on from the canvas id that `begin` returns once a first
 * exchange is complete. `page` and `faults` look into `inUse` at every call, since a test may quit
 * the program and `start` it again in between, and a page held from before would be a closed one.
 */
import { readdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { useCanvasChat } from '../support/canvasChat'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, start } = useChatProgram()
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
const chat = useCanvasChat(page)

// A fault set with `times: 99` may outlast the test that set it, and would then reach into the
// next one.
afterEach(() => faults().reset())

/** A new canvas that was talked about once. */
async function begin(place: string): Promise<number> {
  const id = await layOutCanvas(page(), inUse.workplace)
  await openCanvas(page(), id)
  if (place === 'cloud') await chat.chooseCloud()
  await chat.say('记住这句话')
  // The `s` flag lets `.*` run across line breaks, so one pattern covers the question and the
  // answer below it.
  await chat.shows(/记住这句话.*练习助手/s)
  await chat.hasAnswered()
  return id
}

test('what a cloud agent makes has its card at once, until it is gone', async () => {
  const id = await begin('cloud')
  await chat.say('/play widget:html artifact')
  const services = path.join(inUse.workplace.home, 'services')
  // Gives the path relative to `services`, or undefined while no file has such an ending, which is
  // why it is polled below.
  const find = (name: string) =>
    readdirSync(services, { recursive: true, encoding: 'utf8' }).find((file) => file.endsWith(name))
  await expect.poll(() => find('.html')).toContain('workspace/widgets/')
  await chat.hasAnswered()
  const cards = () => page().$$eval('.artifact-slot-panel button', (all) => all.length)
  await expect.poll(cards).toBe(2)
  // Here is no panel that lists them all.
  expect(await page().$('.artifact-slot-panel__links')).toBeNull()
  // The file is removed behind the program's back, so the page learns of it by the reload: two
  // cards become one.
  rmSync(path.join(services, find('files/workspace/practice/poster.svg')!))
  await page().reload()
  await openCanvas(page(), id)
  await expect.poll(cards).toBe(1)
})

test.each(['cloud', 'local'])('an open canvas (%s) outlives "Clear sandbox"', async (place) => {
  const id = await begin(place)
  await page().evaluate(() => void (location.hash = '/'))
  await page().locator('#btn-settings').click()
  await page().locator('#user-menu-clear-sandbox').click()
  // Any earlier toast has to be gone first, or the wait for the sandbox toast below could be met
  // by an old one. It also passes when there is none.
  await page().waitForSelector('.toast', { hidden: true })
  await page().locator('button ::-p-text(确认清理)').click()
  await page().waitForSelector('.toast ::-p-text(沙箱)')
  await openCanvas(page(), id)
  await chat.say('还在吗')
  await chat.shows(/记住这句话/, /还在吗.*练习助手/s)
  expect(await page().$('.error-block')).toBeNull()
})

const BIND = '/zobrin/canvas/v1/runtime/bind'

test.each([
  ['cloud', {}],
  ['cloud', { status: { path: BIND, status: 503, times: 99 } }],
  ['local', {}],
])('"Rebuild" asks, and then begins anew (%s, %j)', async (place, fault) => {
  // The first exchange is made before the fault is set, so the old conversation starts normally
  // and the fault meets the rebuild.
  const id = await begin(place)
  const rebuild = async (answer: string) => {
    await page().locator('.canvas-chat .error-block button ::-p-text(重建)').click()
    await page().locator(`.ui-dialog button ::-p-text(${answer})`).click()
  }
  await chat.say('/play stop:refusal')
  await rebuild('取消')
  await chat.shows(/记住这句话/, /refusal/)
  // Leaves an answer running, so that the confirmed rebuild has to deal with a turn that is not
  // finished.
  await chat.say('/play slow:60000')
  await chat.shows(/记住这句话/, /refusal/, /\.\.\./)
  faults().set(fault)
  await rebuild('清空')
  // Without patterns this expects a conversation with no turns at all.
  await chat.shows()
  await chat.say('/play text:1x1')
  await chat.shows(/1x1.*0/s)
  await chat.hasAnswered()
  // After the restart the conversation must still begin with the new turn, which shows that the
  // old one was not merely hidden.
  await inUse.program.quit()
  await start()
  await openCanvas(page(), id)
  await chat.shows(/1x1.*0/s)
})

/** Whether the backend knows of its conversation. */
const isBound = async (canvasId: number) => {
  // The token comes from the page, but the request is sent from the test itself, so the answer
  // does not depend on what the program believes. An empty session id counts as not bound.
  const authorization = await page().evaluate(() => window.api.getAuthToken())
  const address = `${inUse.workplace.services.origin}/zobrin/canvas/v1/runtime`
  const reply = await fetch(`${address}?canvas_id=${canvasId}`, { headers: { authorization } })
  return ((await reply.json()) as { corvale_session_id: string }).corvale_session_id !== ''
}

test.each(['cloud', 'local'])(
  'a conversation (%s) that the backend could not take at first is there after a restart',
  async (place) => {
    const status = { path: BIND, status: 503, times: 99 }
    faults().set({ status })
    const id = await begin(place)
    expect(await isBound(id)).toBe(false)
    await inUse.program.quit()
    await start()
    await openCanvas(page(), id)
    await chat.shows(/记住这句话/)
    // The fault outlives the restart, so the message shown above cannot owe its return to a
    // binding made meanwhile.
    expect(await isBound(id)).toBe(false)
    faults().reset()
    await chat.say('还在吗')
    await chat.shows(/记住这句话/, /还在吗.*练习助手/s)
    // Polled, as the binding may become visible later than the answer.
    await expect.poll(() => isBound(id)).toBe(true)
  },
)
