/*
 * These tests start the program by hand to see how it begins and ends: with a broken
 * configuration, with a browser that can't be run, and normally across two starts. They share one
 * workplace, and the order counts: the first two expect that no logs and no window state exist
 * yet, while the third creates a window state and reads it back.
 */
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Workplace } from '../support/launchProgram'

let workplace: Workplace
beforeAll(async () => void (workplace = await createWorkplace()))
// The workplace is undefined if creating it failed, and then there is nothing to dispose of.
afterAll(() => workplace?.dispose())

const PLACE = { left: 60, top: 40, width: 1200, height: 760 }

async function windowOf(page: Page) {
  // The window is moved and measured through the browser's debugging protocol, since a page can't
  // reliably do so itself.
  const session = await page.createCDPSession()
  const { windowId } = await session.send('Browser.getWindowForTarget')
  return {
    place: (bounds: typeof PLACE) => session.send('Browser.setWindowBounds', { windowId, bounds }),
    bounds: async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds,
  }
}

test('a broken configuration is told at once, and nothing is begun', async () => {
  // An empty string counts as a missing field, and the failed start must not even have made the
  // folder for logs.
  await expect(launchProgram(workplace, { config: { kelmUrl: '' } })).rejects.toThrow(
    '[Config] config.json 缺失必填字段: kelmUrl',
  )
  expect(existsSync(path.join(workplace.home, 'user-data/logs'))).toBe(false)
})

test('a browser that can not be run is told once, and the program ends', async () => {
  const env = { QUENLOFT_BROWSER: path.join(workplace.home, 'gone') }
  await expect(launchProgram(workplace, { env })).rejects.toThrow(
    /^The program ended: spawn \S+ ENOENT\n$/,
  )
  // A window that never opened has no place to remember.
  expect(existsSync(path.join(workplace.home, 'user-data/window-state.json'))).toBe(false)
})

test('closing the window sends what was reported, and the next start finds the window where it was', async () => {
  const first = await launchProgram(workplace)
  const { place } = await windowOf(first.page)
  // Until the program has noticed: it may still be placing the window itself.
  const noticed = async () => {
    // Each round places the window again and then reads the file. Reading throws while the file is
    // missing, and the poll simply tries again.
    await place(PLACE)
    return readFileSync(path.join(first.userData, 'window-state.json'), 'utf8')
  }
  await expect.poll(noticed).toContain('"width": 1200')
  // Reported right before quitting, so it can arrive only if the program sends what is waiting on
  // its way out.
  await first.page.evaluate(() => window.api.sandbox.reportBusiness({ name: 'last_words' }))
  expect(await first.quit()).toBe(0)
  const reports = path.join(workplace.home, 'services/logs/crv-desktop.jsonl')
  expect(readFileSync(reports, 'utf8')).toContain('last_words')

  const second = await launchProgram(workplace)
  const { bounds } = await windowOf(second.page)
  await expect.poll(bounds).toMatchObject(PLACE)
  await second.kill()
})
