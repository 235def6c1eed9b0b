// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { SessionNotification } from '../../../../shared/session'
import { createFrameIntake } from './frameIntake'

let push: (frame: SessionNotification) => void
beforeEach(() => {
  // Keeps the listener that the intake registers, so that a test can play the host by calling
  // `push`. It is set only once `listen` has run.
  const on = (_event: string, listener: typeof push) => void (push = listener)
  Object.assign(window, { api: { events: { on } } })
})

/** A conversation that listens, and the texts that reached it. */
function listening() {
  const heard: string[] = []
  const frames = createFrameIntake(({ update }) => {
    // Stands for a store that throws on a frame.
    if (update.content === 'broken') throw new Error('unreadable')
    heard.push(String(update.content))
  })
  frames.listen()
  const tell = (
    sessionId: string | undefined,
    content: string,
    mode: 'history' | 'realtime' = 'realtime',
  ) =>
    push({
      sessionId,
      update: { sessionUpdate: 'agent_message_chunk', content },
      _meta: { 'spindrel-ext': { mode } },
    })
  return { ...frames, heard, tell }
}

test('what comes before the session is known waits, and only its own frames are shown', () => {
  const { hold, release, replay, heard, tell } = listening()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  hold()
  tell('own', 'past')
  tell('other', 'foreign')
  tell(undefined, 'of nobody')
  expect(heard).toEqual([])
  // Releasing filters the held frames by the id now known, so the held foreign one is dropped
  // without a warning; a frame that names no session counts as one's own.
  release('own').forEach(replay)
  tell('own', 'live')
  for (let count = 0; count < 2; count++) tell('other', 'foreign')
  expect(heard).toEqual(['past', 'of nobody', 'live'])
  // The foreign id came twice after the release but is warned of once. The set of warned ids
  // outlives a single intake, so this count needs an id that no earlier test has been warned of.
  expect(warn).toHaveBeenCalledOnce()
})

test('what was told over the connection before does not come between, nor twice', () => {
  const { hold, release, replay, heard, tell } = listening()
  hold()
  tell('own', 'repeated')
  tell('own', 'past', 'history')
  tell('own', 'live')
  release('own').forEach(replay)
  // The first history frame is at place 1, so the work frame at place 0 is dropped as a repeat,
  // while the live one at place 2 stays.
  expect(heard).toEqual(['past', 'live'])
})

test('a session without an id takes no frames of other conversations', () => {
  const { hold, release, replay, heard, tell } = listening()
  hold()
  tell('other', 'foreign')
  release('').forEach(replay)
  tell('other', 'foreign')
  tell(undefined, 'of nobody')
  expect(heard).toEqual(['of nobody'])
})

test('a frame that can not be read does not keep the next one away', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Nothing was held here: the release only sets the id, and frames then go straight to the
  // dispatch.
  const { release, heard, tell } = listening()
  release('own')
  tell('own', 'broken')
  tell('own', 'whole')
  expect(heard).toEqual(['whole'])
})
