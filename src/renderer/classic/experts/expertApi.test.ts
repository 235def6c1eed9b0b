// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { expertApi } from './expertApi'
import { createExpertConfigCache } from './expertConfigCache'
import { normalizeFieldList } from './expertFields'

/**
 * Stands for the whole backend, so its number of calls shows what the cache saved.
 */
const zobrinRequest = vi.fn()

beforeEach(() => {
  vi.resetAllMocks()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  // A new cache for each test; `expertApi` itself is shared and finds the cache through `window`.
  const ExpertConfigCache = createExpertConfigCache()
  const LocalExpertData = undefined
  Object.assign(window, {
    AuthUtils: { zobrinRequest },
    ExpertApi: expertApi,
    ExpertConfigCache,
    LocalExpertData,
  })
})

test('a draft is never given out as the published configuration, nor changed by whoever got it', async () => {
  const cache = window.ExpertConfigCache!
  // Echoes the draft flag: a draft request gets 'true' as its welcome, while a published one has
  // no such member and gets 'published'.
  zobrinRequest.mockImplementation(async (_path, { draft }) => ({ welcome: draft ?? 'published' }))
  await cache.fetchAndCache(12, { draft: true })
  expect(cache.get(12)).toBeUndefined()
  // The text '12' means the same expert as the number. The kept draft does not answer here, which
  // makes this the second request.
  const config = await cache.fetchAndCache('12')
  config.welcome = 'changed'
  expect(cache.get(12)).toEqual({ welcome: 'published' })
  // Answered from the cache, hence still two requests.
  await cache.fetchAndCache(12)
  expect(zobrinRequest).toHaveBeenCalledTimes(2)

  zobrinRequest.mockRejectedValue(new Error('offline'))
  // The forced request fails, so the kept copy comes back. Expert 13 has none and passes the
  // failure on; 'trial' is turned away because it is no number.
  expect(await cache.fetchAndCache(12, { forceRefresh: true })).toEqual({ welcome: 'published' })
  await expect(cache.fetchAndCache(13)).rejects.toThrow('offline')
  await expect(cache.fetchAndCache('trial')).rejects.toThrow('无效 expertId=trial')
})

test('experts that a program brings along have their own categories and icons', async () => {
  expect((await expertApi.getCategoryList()).map(({ name }) => name)).toContain('其它')
  // The icon's ending is read from the path and not from the query, in small letters; without an
  // icon it is png. The category with id 0 does not appear among the categories.
  window.LocalExpertData = [
    { expert_id: 'ink', name: '墨', icon: 'https://a.example/b/c.JPG?x=1.png2' },
    { expert_id: 'wood', categories_detail: [{ id: '4', name_en: 'Wood' }, { id: 0 }] },
  ]
  const { vip_list: experts } = await expertApi.getExpertListV2()
  expect(experts).toMatchObject([
    { expert_id: 1, name: '墨', icon: 'app://experts/icons/ink.jpg', fields: [] },
    {
      expert_id: 2,
      name: '未命名专家',
      icon: 'app://experts/icons/wood.png',
      category_name: 'Wood',
    },
  ])
  expect(await expertApi.getCategoryList()).toEqual([
    { id: 4, name: 'Wood', icon: '', sort_order: 1 },
  ])
})

test('fields are read by each name that they have had', () => {
  // Only the first field survives. In the second, `field_id` 0 wins over `id` 5 because it is
  // present, and in the third the empty `name` wins over `title`; both are then dropped, as is the
  // null.
  const fields = [
    { id: 5, label: ' A ' },
    { field_id: 0, id: 5, name: 'B' },
    { id: 6, name: '', title: 'C' },
    null,
  ]
  expect(normalizeFieldList(fields)).toEqual([{ field_id: 5, name: 'A', icon: '' }])
  expect(normalizeFieldList('no list')).toEqual([])
})
