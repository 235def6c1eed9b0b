/*
 * Takes a window's place through maximising before it opens, minimising and restoring, against a
 * session that remembers the last bounds it was given.
 */
import { expect, it, vi } from 'vitest'
import type { Session } from '../browser/connection'
import { createWindowPlace } from './windowPlace'

type Bounds = { windowState?: string }

/** A browser whose windows come back from the dock as normal ones. */
function fakeBrowser() {
  let bounds: Bounds = { windowState: 'normal' }
  const session = {
    async send(method: string, params: { bounds?: Bounds }) {
      // Merged, so setting only a size keeps the state. A plain 'normal' does drop the maximised
      // state, which forces `restore` to ask for 'maximized' a second time.
      if (method === 'Browser.setWindowBounds') bounds = { ...bounds, ...params.bounds }
      return { windowId: 1, bounds }
    },
  } as unknown as Session
  return { session, state: () => bounds.windowState }
}

it('keeps a maximised window maximised beneath the dock, and brings it back so', async () => {
  const { session, state } = fakeBrowser()
  const events: string[] = []
  const place = createWindowPlace({
    options: { title: '', width: 800, height: 600 },
    emit: (event) => void (/max|full/.test(event) && events.push(event)),
    browser: () => session,
  })
  place.enter('maximized')
  await place.opened(session, 'target')
  place.enter('minimized')
  await vi.waitUntil(place.isMinimized)
  expect(place.isMaximized()).toBe(true)
  place.restore()
  await vi.waitUntil(() => state() === 'maximized')
  expect(place.isMinimized()).toBe(false)
  // Stops the timer that asks for the bounds every second.
  place.closed()
  expect(events[0]).toBe('maximize')
})
