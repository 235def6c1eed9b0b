/*
 * Runs loadExperts against a mocked backend to check that repeated experts are dropped and that
 * paging comes to an end.
 */
import { expect, test, vi } from 'vitest'
import { loadExperts } from './loadExperts'

/**
 * vi.mock is lifted above the imports, so the mock that its factory uses has to be hoisted too.
 */
const getExpertList = vi.hoisted(() => vi.fn())
vi.mock('./expertRequests', () => ({
  getExpertList,
  getExpertConfig: async () => ({}),
}))

/**
 * Without a code the id becomes the name, which tells rows 7 and 8 apart.
 */
const row = (agent_code: string, id = 0) => ({ id, agent_code, name: `${agent_code || id}` })

test('an expert who moved to the next page meanwhile stands in the list once', async () => {
  const pages = [
    [row('a'), row('b'), null],
    [row('b'), row('', 7), row('', 8)],
  ]
  getExpertList.mockImplementation(async ({ page }) => ({ data_list: pages[page - 1], total: 6 }))
  const { experts } = await loadExperts()
  expect(experts.map(({ name }) => name)).toEqual(['a', 'b', '7', '8'])
})

test('a backend that gives the same page for ever is asked no further', async () => {
  // The second page brings no new key, which ends the loop although the total is far from reached.
  getExpertList.mockImplementation(async () => ({ data_list: [row('a')], total: 1e9 }))
  expect((await loadExperts()).experts).toHaveLength(1)
})
