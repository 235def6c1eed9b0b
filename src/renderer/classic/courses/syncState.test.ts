// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createSyncState } from './syncState'

const DAY = 24 * 60 * 60 * 1000

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.useFakeTimers({ now: 1_000_000, toFake: ['Date'] })
})

test('content is recognised for thirty days, after a reload too', () => {
  createSyncState().remember('s', 's|a.json', 'hash', 'lesson')
  const lessonAfter = (time: number) => {
    vi.setSystemTime(1_000_000 + time)
    return createSyncState().recognise('s', 's|a.json', 'hash')?.lessonId
  }
  expect(createSyncState().recognise('s', 's|a.json', 'other')).toBeUndefined()
  expect(lessonAfter(30 * DAY)).toBe('lesson')
  expect(lessonAfter(30 * DAY + 1)).toBeUndefined()
})

test('the same content in another task is known, but not to another account', () => {
  const state = createSyncState()
  const signInAs = (id: string) =>
    Object.assign(window, { UserStorage: { currentScopeId: () => id } })
  signInAs('1')
  state.remember('s', 's|a.json', 'hash', 'lesson')
  expect(state.recognise('t', 't|b.json', 'hash')?.lessonId).toBe('lesson')
  signInAs('2')
  expect(state.recognise('u', 'u|a.json', 'hash')).toBeUndefined()
})

test('each session keeps its latest fifty, whatever others keep', () => {
  const state = createSyncState()
  state.remember('other', 'other|a', 'hash', 'lesson')
  for (let number = 0; number < 51; number++) {
    vi.setSystemTime(Date.now() + 1)
    state.remember('s', `s|${number}`, `hash ${number}`, 'lesson')
  }
  const kept = Object.keys(JSON.parse(localStorage.getItem('qf_course_lesson_sync_v1')!))
  expect(kept).toHaveLength(51)
  expect(kept).toContain('other|a')
  expect(kept).not.toContain('s|0')
})

test('a file is forgotten in one session or in all, and storage that fails loses nothing else', () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  const state = createSyncState()
  for (const session of ['1', '2', '3'])
    state.remember(session, `${session}|a.json`, session, session)
  const known = () => ['1', '2', '3'].filter((session) => state.getLessonId('u/A.json', session))
  state.clearLessonId('./x/a.json', '1')
  expect(known()).toEqual(['2', '3'])
  state.clearLessonId('a.json')
  expect(known()).toEqual([])
})
