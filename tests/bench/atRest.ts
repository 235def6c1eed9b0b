import { setTimeout as wait } from 'node:timers/promises'
import type { Browser } from 'puppeteer-core'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import { launchBrowser } from '../support/launchBrowser'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { row } from './statistics'

/** Until whatever greets the user has come to rest. */
const SETTLING_MS = 22_000
/** A canvas takes the last picture for its cover half a minute after it was opened, in a page that closes later. */
const CANVAS_SETTLING_MS = 46_000
const MEASURED_MS = 10_000

/** The share of one core that all processes of a browser take while nobody does anything. */
async function costOf(browser: Browser, settlingMs = SETTLING_MS): Promise<number> {
  const session = await browser.target().createCDPSession()
  const secondsUsed = async () => {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo')
    return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0)
  }
  await wait(settlingMs)
  const before = await secondsUsed()
  await wait(MEASURED_MS)
  const used = (await secondsUsed()) - before
  await session.detach()
  return (used / MEASURED_MS) * 100_000
}

const tell = (what: string, share: number, aim: string) =>
  row(`${what}, at rest`, `${share.toFixed(1)} % of a core`, aim)

/** The program stays open all day, also on a laptop's battery. */
export async function benchAtRest(): Promise<void> {
  const bare = await launchBrowser()
  tell('The bare browser', await costOf(bare), '')
  await bare.close()

  const place = await createWorkplace()
  const { page, browser, kill } = await launchProgram(place, { networkEnabled: false })
  const aim = 'at most 4 %'
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, place)
  tell('The home page', await costOf(browser), aim)
  const chat = useChat(() => page)
  await chat.say('Who are you?')
  await page.waitForSelector('.message-actions')
  tell('A task', await costOf(browser), aim)
  await openCanvas(page, await layOutCanvas(page, place))
  tell('A canvas', await costOf(browser, CANVAS_SETTLING_MS), aim)
  await kill()
  await place.dispose()
}
