// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { EffectScope } from 'vue'
import { balanceColumns } from './balanceColumns'
import { usePocketImages } from './usePocketImages'

// No picture is really measured: each resolves at once as a square, so what a test sees depends on
// the requests alone.
vi.mock('./loadPicture', () => ({
  loadPicture: async (image: object) => ({ ...image, ratio: 1 }),
}))

type Answer = (ids: number[], total?: number) => void
/** Requests for pages, in the order in which they were asked. */
let asked: Array<{ page: number; key?: string; answer: Answer; refuse: (status: number) => void }>
/**
 * The composable registers a disposal hook, so it runs in a scope, and stopping that after each
 * test clears its timer.
 */
let scope: EffectScope

beforeEach(() => {
  asked = []
  scope = effectScope()
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // A request stays open until the test calls answer or refuse, which lets replies arrive in
  // another order than they were asked.
  const httpRequest = ({ body }: { body: string }) =>
    new Promise((resolve) => {
      const answer: Answer = (ids, total_count = ids.length) => {
        const data_list = ids.map((image_id) => ({ image_id, image_url: `picture ${image_id}` }))
        resolve({ status: 200, data: { code: 0, total_count, data_list } })
      }
      const refuse = (status: number) => resolve({ status })
      asked.push({ ...JSON.parse(body), answer, refuse })
    })
  const getAppConfig = async () => ({ apiUrl: 'http://backend' })
  const getInspirationToken = async () => ({ token: 'pocket' })
  const api = { httpRequest, getAppConfig, getInspirationToken }
  Object.assign(window, { api })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/**
 * As long as the search delay, so one call fires a waiting search as well as running pending
 * promises.
 */
const settle = () => vi.advanceTimersByTimeAsync(300)
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index)

async function open() {
  const images = scope.run(() => usePocketImages(new Map(), () => {}))!
  await settle()
  return { ...images, ids: () => images.pictures.value.map(({ image_id }) => image_id) }
}

test('what is typed during a slow load is searched for, and earlier replies join nothing', async () => {
  const { search, loadMore, ids, state } = await open()
  asked[0]!.answer(range(1, 10), 20)
  await settle()
  void loadMore()
  await settle()
  search('sea')
  await settle()
  search('seal')
  await settle()
  expect(asked.map(({ page, key }) => [page, key])).toEqual([
    [1, undefined],
    [2, undefined],
    [1, 'sea'],
    [1, 'seal'],
  ])
  // The newest reply comes first. The two older ones find that the load counter has moved on and
  // are dropped, so 7 stays alone.
  asked[3]!.answer([7])
  asked[2]!.answer([5, 7])
  asked[1]!.answer(range(11, 20))
  await settle()
  expect([ids(), state.value]).toEqual([[7], 'ready'])
})

// Two pages and the look at page 1 make three requests; a fourth means a reload. The added picture
// changes the first id from 1 to 99; the removed one leaves it at 1, but the total 11 is below 12.
test.each([
  ['nothing has changed', range(1, 10), 12, 3],
  ['a picture was added', [99, ...range(1, 9)], 13, 4],
  ['a picture was removed', range(1, 10), 11, 4],
])('a pocket that opens again, when %s', async (_, first, total, requests) => {
  const { refresh, loadMore, ids } = await open()
  asked[0]!.answer(range(1, 10), 12)
  await settle()
  void loadMore()
  await settle()
  // The pages have shifted by one.
  asked[1]!.answer([10, 11], 12)
  await settle()
  // 10 was already on the first page, so only 11 joins.
  expect(ids()).toEqual(range(1, 11))
  void refresh()
  await settle()
  asked[2]!.answer(first, total)
  await settle()
  expect(asked).toHaveLength(requests)
})

test('a page that fails is asked for again', async () => {
  const { loadMore, more, ids } = await open()
  asked[0]!.answer(range(1, 10), 20)
  await settle()
  void loadMore()
  await settle()
  asked[1]!.refuse(503)
  await settle()
  expect(more.value).toBe('failed')
  void loadMore()
  await settle()
  // The failure left the page count at 1, so this request is for page 2 again.
  asked[2]!.answer(range(11, 15), 20)
  await settle()
  expect(ids()).toEqual(range(1, 15))
})

test('a picture goes to the column that is shorter so far, and to the left one of two', () => {
  // With the gap of 0.04, 1 goes left (1.04), 1.5 right (1.54), 2 left (3.08), and 0.5 right, as
  // 1.54 is less than 3.08.
  const columns = balanceColumns([{ ratio: 1 }, { ratio: 1.5 }, { ratio: 2 }, { ratio: 0.5 }])
  expect(columns).toEqual([
    [{ ratio: 1 }, { ratio: 2 }],
    [{ ratio: 1.5 }, { ratio: 0.5 }],
  ])
})
