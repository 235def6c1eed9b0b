/*
 * Follows the update card through broken downloads, a restart, skipping and its place in the
 * window. The workplace's services offer a version and disturb its download as faults tells them,
 * and the tests read the card and press its buttons. They build on each other: the second leaves
 * 1.3.0 fetched, the third skips it and asks for it again, and the last measures the card that
 * this brought back.
 */
import { beforeEach, expect, test } from 'vitest'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import { useProgram } from '../support/useProgram'

const own = useProgram({ signedIn: false })
/**
 * A function and not a value, because one test puts another program into own.
 */
const page = () => own.program.page
const faults = () => own.workplace.services.faults

const cardText = () => page().$eval('.update-card', (card) => (card as HTMLElement).innerText)
const cardSays = (text: string) => expect.poll(cardText).toContain(text)
const press = (action: string) =>
  page().locator(`.update-card.is-visible [data-action=${action}]`).click()
const buttons = () =>
  page().$$eval('.update-card button', (all) =>
    all.filter((one) => one.checkVisibility()).map((one) => one.dataset.action),
  )

/** As when the program starts. */
async function startAnew(): Promise<void> {
  await page().reload()
  await page().waitForSelector('#sidebar')
}

/** What the page learns without the user's doing. */
async function checkQuietly(): Promise<boolean> {
  // The page sets this function some time after loading. The check is awaited before looking for
  // the card, so false means that it found nothing to show, not that it was still running.
  await page().waitForFunction(() => window.checkForUpdate)
  return page().evaluate(async () => {
    await window.checkForUpdate!()
    return document.querySelector('.update-card') !== null
  })
}

beforeEach(() => faults().reset())

// A forced update offers no button to close its card.
test.each([
  [false, ['main', 'close']],
  [true, ['main']],
])(
  'an update whose download breaks off is tried again from its card (forced: %s)',
  async (isForced, left) => {
    const version = isForced ? '1.2.0' : '1.1.0'
    // In the background, then from the card.
    faults().set({ update: { version, isForced }, cutUpdates: 2, slowUpdateMs: 10 })
    await startAnew()
    await cardSays(`新版本就绪 v${version}`)
    await press('main')
    await cardSays('下载失败：连接已中断')
    expect((await buttons()).sort()).toEqual(left.sort())

    // Both cuts are used up by now, so this download runs to its end and fails only at the
    // signature.
    await press('main')
    await cardSays('下载中')
    // Nobody can tell here who made the package.
    await cardSays('安装包签名无效')
    expect((await buttons()).sort()).toEqual(left.sort())
  },
)

test('a package is fetched once, whatever happens to the program afterwards', async () => {
  faults().set({ update: { version: '1.3.0' } })
  await startAnew()
  await cardSays('立即安装')
  await own.program.quit()

  // Set before the launch, so that it already holds for the first check. If the package were
  // fetched again, this delay would keep the install button from coming in time.
  faults().set({ slowUpdateMs: 60_000 })
  own.program = await launchProgram(own.workplace)
  await cardSays('新版本就绪 v1.3.0')
  await cardSays('立即安装')
})

test('a skipped version comes back only when the user asks for it', async () => {
  await press('close')
  await page().waitForSelector('.update-card', { hidden: true })
  // The reset before each test has withdrawn the offer, so it is made again. Neither a check on
  // the same page nor one after a reload may bring the skipped version back.
  faults().set({ update: { version: '1.3.0' } })
  expect(await checkQuietly()).toBe(false)
  await startAnew()
  expect(await checkQuietly()).toBe(false)

  await enterApplication(page(), own.workplace)
  await page().locator('#btn-settings').click()
  await page().locator('#user-menu-update').click()
  await cardSays('新版本就绪 v1.3.0')
})

test('the card covers neither tasks nor pages, since a forced one stays', async () => {
  await page().setViewport({ width: 1100, height: 700 })
  const [card, tasks, sidebar] = await page().evaluate(() =>
    ['.update-card', '.sidebar__scroller', '#sidebar'].map((part) =>
      document.querySelector(part)!.getBoundingClientRect().toJSON(),
    ),
  )
  // The card begins where the scrolling list of tasks ends, or lower.
  expect(card.top).toBeGreaterThanOrEqual(tasks.bottom)
  expect(card.right).toBeLessThanOrEqual(sidebar.right)

  await page().click('.sidebar__fold')
  await page().evaluate(() => void (location.hash = '#/skills/installed'))
  // The click lands on whatever lies on top at that point, so it leads back only if the card
  // doesn't cover the button while the sidebar is folded.
  await page().locator('[data-test=installed-back]').click()
  await page().waitForFunction(() => location.hash === '#/skills')
})
