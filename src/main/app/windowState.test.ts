import { readFileSync } from 'node:fs'
import { afterEach, expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'
import { createFakeWindow } from '../../shell/fakeWindow'

afterEach(() => void vi.useRealTimers())

const start = async (saved?: object) => {
  const file = 'data/window-state.json'
  const { at, fake } = await startInFreshHome(saved && { [file]: JSON.stringify(saved) })
  const state = await import('./windowState')
  return { ...state, fake, file: at(file) }
}

const size = { width: 800, height: 600, isMaximized: false }

it.each([
  ['as it was', { x: 10, y: 20, ...size }, { x: 10, y: 20, ...size }],
  ['without a place that no display shows any more', { x: 1770, y: 20, ...size }, size],
  ['not at all when it was too small', { x: 10, y: 20, width: 500, height: 900 }, undefined],
  ['not at all when it makes no sense', { width: 'wide' }, undefined],
])('restores the window %s', async (_name, saved, expected) => {
  const { loadWindowState } = await start(saved)
  expect(loadWindowState()).toEqual(expected)
})

it('opens smaller where the display is small or unknown', async () => {
  const { calcDefaultWindowSize, fake } = await start()
  expect(calcDefaultWindowSize().width).toBe(1440)
  fake.shell.screen.primaryWorkArea = () => ({ x: 0, y: 0, width: 1366, height: 728 })
  expect(calcDefaultWindowSize().width).toBe(1280)
  fake.shell.screen.primaryWorkArea = () => {
    throw new Error('no display')
  }
  expect(calcDefaultWindowSize().width).toBe(1280)
})

it('comes back when the displays turn out to be others than at the last start', async () => {
  const { bringIntoView, fake } = await start()
  const window = createFakeWindow(1, { title: '', width: 1200, height: 800, x: 300, y: 100 })
  bringIntoView(window)
  expect(window.getBounds()).toMatchObject({ x: 300, y: 100 })
  window.setBounds({ x: 2_500 })
  const small = { x: 0, y: 30, width: 1280, height: 690 }
  Object.assign(fake.shell.screen, { workAreas: () => [small], primaryWorkArea: () => small })
  bringIntoView(window)
  expect(window.getBounds()).toEqual({ x: 40, y: 30, width: 1200, height: 690 })
})

it('gets smaller with the displays, and lies across two of them where the user put it', async () => {
  const { bringIntoView, fake } = await start()
  const window = createFakeWindow(1, { title: '', width: 2400, height: 1000, x: 100, y: 0 })
  const laptop = { x: 0, y: 0, width: 1440, height: 860 }
  const beside = { x: 1440, y: 0, width: 1920, height: 1080 }
  Object.assign(fake.shell.screen, { workAreas: () => [laptop, beside] })
  bringIntoView(window)
  expect(window.getBounds()).toMatchObject({ x: 100, width: 2400 })
  Object.assign(fake.shell.screen, { workAreas: () => [laptop], primaryWorkArea: () => laptop })
  bringIntoView(window)
  expect(window.getBounds()).toEqual(laptop)
})

it('writes once after a move has ended, and again when the window closes', async () => {
  const { persistWindowState, file } = await start()
  vi.useFakeTimers()
  const window = createFakeWindow(1, { title: '', width: 1200, height: 800 })
  persistWindowState(window)
  const saved = () => JSON.parse(readFileSync(file, 'utf8'))
  for (const x of [10, 20, 30]) {
    window.setBounds({ x })
    window.emit('move')
    vi.advanceTimersByTime(299)
  }
  expect(saved).toThrow()
  vi.advanceTimersByTime(1)
  expect(saved()).toEqual({ x: 30, y: 0, width: 1200, height: 800, isMaximized: false })
  window.maximize()
  window.close()
  expect(saved().isMaximized).toBe(true)
})
