// @vitest-environment happy-dom
import { createPinia, disposePinia, getActivePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { HttpRequestParams, HttpResponse } from '../../../shared/http'
import { useUserStore } from '../../account/useUserStore'
import { i18n } from '../../i18n'
import { fetchActivities } from './marketLists'
import { buildMarketUrl } from './requestMarketJson'
import { useSkillMarketStore } from './useSkillMarketStore'

const isCategories = ({ url }: HttpRequestParams) => url.includes('/category/')
/**
 * The null is a row that must drop out of the list. The category is the text '7' here and has to
 * arrive as the number 7.
 */
const rows = [{ id: '12', slug: 'storylens', name: 'Lens', category_id: '7' }, null]
/**
 * Categories are answered with code 0 and no items, skills with items and no code. Both bodies
 * have to count as a success.
 */
const answer = async (request: HttpRequestParams): Promise<HttpResponse<any>> => ({
  status: 200,
  data: isCategories(request) ? { code: 0 } : { items: rows },
})
const httpRequest = vi.fn(answer)
const cacheRemoteSlugs = vi.fn(async () => ({ success: true }))

beforeEach(() => {
  // The reset forgets the recorded calls and what a single test made the mock answer, so the usual
  // answer is put in again.
  httpRequest.mockReset().mockImplementation(answer)
  i18n.global.locale.value = 'zh-CN'
  const getAppConfig = async () => ({ apiUrl: 'https://backend.test/zobrin/' })
  Object.assign(window, {
    api: { getAppConfig, httpRequest, skill: { cacheRemoteSlugs } },
  })
  // The pinia has to be active before a store is used, and the token has to be set before a
  // request, which fails without one.
  setActivePinia(createPinia())
  useUserStore().setUser({}, 'token')
})
// The locale is shared by all tests. Disposing the pinia stops the store's watcher, which would
// otherwise refresh when a later test sets the language.
afterEach(() => disposePinia(getActivePinia()!))

test('an address has its prefix once and only parameters with a value', () => {
  // The undefined category_id and the empty keyword drop out while the number 1 stays. In q the
  // space becomes %20 and the ampersand %26.
  const parameters = { lang: 'zh-CN', category_id: undefined, keyword: '', page: 1, q: 'a b&c' }
  expect(buildMarketUrl('https://b.test/zobrin/', '/zobrin/list', parameters)).toBe(
    'https://b.test/zobrin/list?lang=zh-CN&page=1&q=a%20b%26c',
  )
  expect(buildMarketUrl('https://b.test', '/zobrin/list', {})).toBe('https://b.test/zobrin/list')
})

test('loads that overlap are one, and the host learns what the market has', async () => {
  const market = useSkillMarketStore()
  // The second call gets the promise of the first, so there are two requests, one for each list,
  // and not four.
  await Promise.all([market.refresh(), market.refresh()])
  expect(httpRequest).toHaveBeenCalledTimes(2)
  expect(httpRequest.mock.calls[0]![0].headers).toEqual({ Authorization: 'token' })
  expect(market.skills).toEqual([
    { slug: 'storylens', name: 'Lens', description: '', categoryId: 7 },
  ])
  expect(cacheRemoteSlugs).toHaveBeenCalledWith({ slugs: ['storylens'] })
  // The first name comes from the loaded market, the second from findSkillBySlug, and the third
  // slug is known to neither, so it comes back trimmed.
  expect(['storylens', 'idea-salon', ' x '].map(market.resolveSkillName)).toEqual([
    'Lens',
    'Idea Salon',
    'x',
  ])
})

test('a language that changes during a load is asked for as well', async () => {
  const market = useSkillMarketStore()
  const loading = market.refresh()
  i18n.global.locale.value = 'en-US'
  // Lets the store's watcher run while the first pair of requests belongs to a load that hasn't
  // ended. Its refresh joins that load, which then asks again in English.
  await nextTick()
  await loading
  const languages = httpRequest.mock.calls.map(([{ url }]) => /lang=([\w-]+)/.exec(url)![1])
  expect(languages).toEqual(['zh-CN', 'zh-CN', 'en-US', 'en-US'])
  expect(market.loading).toBe(false)
})

// A recognised network failure replaces the whole text, status included. With status 200 the code
// in the body decides, and an empty msg gives way to a text that names the code.
test.each<[HttpResponse, string]>([
  [{ status: 500, error: 'down' }, '请求失败（HTTP 500）：down'],
  [{ status: 502 }, '请求失败（HTTP 502）'],
  [{ status: 500, error: 'fetch failed (ECONNREFUSED)' }, '无法连接到服务端，请稍后重试'],
  [{ status: 200, data: { code: 5, msg: '' } }, '业务错误（code 5）'],
  [{ status: 200, data: { code: 5, msg: 'no' } }, 'no'],
])('categories that fail with %j leave the skills alone', async (failure, text) => {
  httpRequest.mockImplementation(async (request) =>
    isCategories(request) ? failure : answer(request),
  )
  const market = useSkillMarketStore()
  await market.refresh()
  // The skills were answered as usual, so loaded is true and their error stays empty.
  expect([market.categoriesError, market.skillsError, market.loaded]).toEqual([text, '', true])
})

test('an activity that lacks a picture or an end is still one', async () => {
  // The null picture and the missing texts become '', and 'soon', which is no number, becomes 0.
  const row = { id: '3', title: 'Open day', cover_url: null, start_at: 1700000000, end_at: 'soon' }
  httpRequest.mockResolvedValue({ status: 200, data: { code: 0, items: [row] } })
  const { items, banners } = await fetchActivities('en-US')
  expect(httpRequest.mock.calls[0]![0].url).toContain('/zobrin/quenloft/v1/crv-activity/list?lang=')
  expect(items).toEqual([
    {
      id: 3,
      title: 'Open day',
      description: '',
      coverUrl: '',
      startAt: 1700000000,
      endAt: 0,
      linkUrl: '',
    },
  ])
  expect(banners).toEqual([])
})
