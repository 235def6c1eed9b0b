// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useUserStore } from '../../../account/useUserStore'
import { t } from '../../../i18n'
import { useCanvasPersist } from '../useCanvasPersist'
import type { CanvasLoadResult, CanvasPersist } from '../types'
import { stopOutboxes } from '../outboxes'
import { createFakeBackend } from './testing/fakeBackend'
import type { Weather } from './testing/fakeBackend'
import { createFakeDisk } from './testing/fakeDisk'
import { createFakeUser, describeBoard, readBoard } from './testing/fakeUser'

let disk = createFakeDisk()
// Files are read in real time, which stands still here.
vi.mock('../../../backend/dataUrls', () => ({ blobToDataUrl: async () => 'data:,x' }))
vi.mock('./changeStore', () => ({ createChangeStore: () => disk.open() }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  stopOutboxes()
  vi.useRealTimers()
})

/** Always the same numbers for a seed. */
function createRandom(seed: number) {
  let state = seed
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return (state >> 8) / 2 ** 23
  }
}

function start(seed: number) {
  disk = createFakeDisk()
  const random = createRandom(seed)
  const backend = createFakeBackend(random)
  useUserStore().setUser({}, 'user')
  Object.assign(window, {
    api: {
      httpRequest: backend.httpRequest,
      uploadAttachmentToVambo: backend.upload,
      getAppConfig: async () => ({ apiUrl: 'https://backend.test/zobrin' }),
      sandbox: { reportBusiness: async () => {} },
    },
  })
  return { random, backend }
}

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** Until the backend lets the canvas be read. */
async function open(): Promise<[CanvasPersist, CanvasLoadResult]> {
  const persist = useCanvasPersist(1)
  for (;;) {
    let answer: CanvasLoadResult | 'failed' | undefined
    persist.loadCanvas().then(
      (canvas) => (answer = canvas),
      () => (answer = 'failed'),
    )
    while (!answer) await pass(50)
    if (answer !== 'failed') return [persist, answer]
  }
}

const note = (content: string) =>
  ({ node_type: 'user_note', content, position_x: 0, position_y: 0 }) as const

test('changes wait while the backend is away, which is told once, and nobody waits for them', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  const delays: string[] = []
  persist.onDelayed((change, message) => delays.push(`${change}: ${message}`))
  backend.weather = 'away'
  const stored = persist.persistCreateNode('temp-1', note('kept'))
  expect(persist.hasPendingChanges()).toBe(true)
  await pass(200)
  expect(persist.hasPendingChanges()).toBe(false)
  expect(persist.isOffline.value).toBe(true)
  await pass(60_000)
  expect(delays).toEqual(['createNode: fetch failed'])
  backend.weather = 'well'
  window.dispatchEvent(new Event('online'))
  await pass(1_000)
  expect(await stored).toEqual({ id: '1' })
  expect(persist.isOffline.value).toBe(false)
})

test('a refused note goes, unless it has or gets text, which is tried again with its next edit', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  backend.refusal = { code: 9, msg: 'not like this' }
  const empty = persist.persistCreateNode('temp-1', note(''))
  const written = persist.persistCreateNode('temp-2', note('rude'))
  void persist.persistCreateNode('temp-3', note(''))
  persist.onRefused((id) => id === 'temp-3')
  await pass(1_000)
  await expect(empty).rejects.toThrow('not like this')
  await expect(written).rejects.toThrow('not like this')
  backend.refusal = undefined
  await pass(100_000)
  expect(backend.canvas.nodes).toEqual([])
  for (const id of ['temp-1', 'temp-2', 'temp-3'])
    void persist.persistNodeUpdates(id, { content: `kind ${id}` })
  await pass(1_000)
  const texts = backend.canvas.nodes.map(({ content }) => content)
  expect(texts.sort()).toEqual(['kind temp-2', 'kind temp-3'])
})

test('the next account hears nothing of what the former one did', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  backend.refusal = { code: 9, msg: 'not like this' }
  void persist.persistCreateNode('temp-1', note(''))
  await pass(5)
  stopOutboxes()
  await pass(5_000)
  expect(told).not.toHaveBeenCalled()
  expect([...disk.kept.keys()]).toContain('nodes:temp-1')
})

test('what waits while its owner has to sign in again is stored once they are back', async () => {
  const { backend } = start(1)
  const [persist] = await open()
  const signIn = (user_id: string) =>
    Object.assign(window, { AuthUtils: { loadUserInfo: () => ({ user_id }) } })
  signIn('someone else')
  persist.markTitleDirty('kept')
  await pass(60_000)
  expect(backend.canvas.title).toBe('')
  signIn('')
  await pass(5_000)
  expect(backend.canvas.title).toBe('kept')
})

test('an edit that is turned away for the moment waits', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  for (const code of [401, 503]) {
    backend.refusal = { code, msg: 'later' }
    persist.markTitleDirty(`title ${code}`)
    await pass(5_000)
    backend.refusal = undefined
    await pass(60_000)
    expect(backend.canvas.title).toBe(`title ${code}`)
  }
})

test('a canvas that is gone takes along what waits for it; a card that is gone only itself', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  backend.refusal = { code: 4240, msg: 'not found' }
  const lost = persist.persistNodeUpdates('12', { content: 'x' })
  persist.markTitleDirty('kept')
  await pass(300)
  await expect(lost).rejects.toThrow('not found')
  expect([...disk.kept.keys()]).toContain('fields:title')
  backend.isDeleted = true
  const refused: string[] = []
  const told = vi.fn()
  Object.assign(window, { showToast: told })
  persist.onRefused((id) => refused.push(id) > 1)
  void persist.persistCreateNode('temp-1', note(''))
  await pass(2_000)
  expect(told).toHaveBeenCalledExactlyOnceWith(t('canvas.errors.canvasGone'), 'error', undefined)
  expect([...disk.kept.keys()]).toEqual([])
  expect(refused).toEqual(['temp-1'])
})

test('a card that was deleted elsewhere comes back for what is written on it, and for nothing else', async () => {
  const { backend } = start(1)
  const [persist] = await open()
  const stored: string[] = []
  persist.onStored((id, { id: next }) => stored.push(`${id} is ${next}`))
  for (const id of ['temp-1', 'temp-2']) void persist.persistCreateNode(id, note(''))
  await pass(1_000)
  backend.canvas.nodes = []
  const written = persist.persistNodeUpdates('1', { content: 'new' }, note('new'))
  persist.persistNodeUpdates('2', { width: '300' }).catch(() => {})
  persist.markNodePositionDirty('1', 5, 5)
  await pass(3_000)
  await written
  expect(backend.canvas.nodes).toMatchObject([{ id: 3, content: 'new', position_x: 5 }])
  expect(stored.at(-1)).toBe('1 is 3')
  // Its field is still open, and knows the card by its first name.
  const firstName = stored.find((one) => one.endsWith(' is 1'))!.split(' ')[0]!
  void persist.persistNodeUpdates(firstName, { content: 'newer' }, note('newer'))
  await pass(3_000)
  expect(backend.canvas.nodes).toMatchObject([{ id: 3, content: 'newer' }])
})

test('what was written on a card that was deleted elsewhere is on the canvas that is opened next', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { backend } = start(1)
  const [before] = await open()
  void before.persistCreateNode('temp-1', note(''))
  await pass(1_000)
  backend.weather = 'away'
  void before.persistNodeUpdates('1', { content: 'new' }, note('new'))
  await pass(1_000)
  disk.kill()
  stopOutboxes()
  backend.canvas.nodes = []
  backend.weather = 'well'
  const [, canvas] = await open()
  expect(canvas.nodes).toMatchObject([{ data: { content: 'new' } }])
  await pass(100_000)
  expect(backend.canvas.nodes).toMatchObject([{ content: 'new' }])
})

test('an edit that was on its way when the page was left gives way to a newer one', async () => {
  const { backend } = start(1)
  const [before] = await open()
  void before.persistCreateNode('temp-1', note(''))
  await pass(1_000)
  backend.weather = 'slow'
  void before.persistNodeUpdates('1', { content: 'old' })
  await pass(5)
  disk.kill()
  stopOutboxes()
  backend.weather = 'well'
  const [after] = await open()
  void after.persistNodeUpdates('1', { content: 'new' })
  await pass(60_000)
  expect(backend.canvas.nodes).toMatchObject([{ content: 'new' }])
})

test('a full disk is told while the backend is away, and keeps everything once there is room', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { backend } = start(1)
  const [persist] = await open()
  const told = vi.fn()
  Object.assign(window, { showToast: told })
  disk.isFull = true
  backend.weather = 'away'
  void persist.persistCreateNode('temp-1', note('kept'))
  await pass(1_000)
  expect(told).toHaveBeenCalledExactlyOnceWith(t('canvas.errors.notKept'), 'error', undefined)
  disk.isFull = false
  await pass(10_000)
  disk.kill()
  stopOutboxes()
  backend.weather = 'well'
  expect((await open())[1].nodes).toMatchObject([{ data: { content: 'kept' } }])
})

test('what an account leaves behind holds up nobody who comes after it', async () => {
  start(1)
  const [persist] = await open()
  persist.markTitleDirty('kept')
  expect(persist.hasPendingChanges()).toBe(true)
  stopOutboxes()
  expect(persist.hasPendingChanges()).toBe(false)
  await pass(100)
  expect([...disk.kept.keys()]).toContain('fields:title')
})

const WEATHERS: Weather[] = [
  'well',
  'well',
  'slow',
  'late',
  'away',
  'failing',
  'losing answers',
  'hidden',
]

test.each(Array.from({ length: 60 }, (_, index) => index + 1))(
  'a board is as its user left it, whatever happened on the way (%i)',
  async (seed) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const { random, backend } = start(seed)
    const user = createFakeUser(random)
    let [persist, loaded] = await open()
    user.open(persist, loaded)

    async function openAgain(): Promise<void> {
      ;[persist, loaded] = await open()
      expect(describeBoard(readBoard(loaded))).toEqual({ ...user.expected(), title: loaded.title })
      user.open(persist, loaded)
    }

    for (let step = 0; step < 150; step++) {
      user.act()
      const chance = random()
      if (chance < 0.5) await pass(random() * 300)
      else if (chance < 0.7) await pass(random() * 5_000)
      else if (chance < 0.8) backend.weather = WEATHERS[Math.floor(random() * WEATHERS.length)]!
      else if (chance < 0.83) {
        persist.dispose()
        // Then no canvas can be opened at all.
        if (/away|hidden/.test(backend.weather)) backend.weather = 'well'
        await openAgain()
      } else if (chance < 0.86) {
        await pass(5)
        disk.kill()
        stopOutboxes()
        // What was on its way may arrive after the program has started again.
        await pass(random() * 3_000)
        backend.weather = 'well'
        await openAgain()
      }
    }
    backend.weather = 'well'
    await pass(300_000)
    const last = readBoard((await open())[1])
    expect(describeBoard(last)).toEqual(user.expected())
    expect(backend.canvas.nodes).toHaveLength(last.cards.length)
    expect(backend.canvas.edges).toHaveLength(last.lines.length)
    expect([...disk.kept.keys()].sort()).toEqual(['known:edges', 'known:nodes'])
  },
)
