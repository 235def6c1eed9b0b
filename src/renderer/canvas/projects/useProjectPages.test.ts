/*
 * Checks useProjectPages against a mocked backend that filters and pages the ids in stored. The
 * gate holds answers back, so that a test can change the search while requests are under way, and
 * asked records the queries.
 */
import { expect, test, vi } from 'vitest'
import type { ProjectQuery } from '../../canvasData/canvasRequests'
import { BY_NAME, useProjectPages } from './useProjectPages'

let stored: string[] = []
/** Answers as the backend does, when the test lets it. */
let gate = Promise.resolve()
const asked: ProjectQuery[] = []

vi.mock('../../canvasData/canvasRequests', () => ({
  async listCanvasProjects(query: ProjectQuery) {
    asked.push(query)
    const found = stored.filter((id) => id.includes(query.keyword!))
    const list = found.slice((query.page! - 1) * 20, query.page! * 20).map((id) => ({ id }))
    // The page was cut before this wait, so a held answer shows the state at the time of asking.
    await gate
    return { list, total: found.length }
  },
}))

const numbered = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => `${from + index}`)

function open(ids: string[]) {
  stored = ids
  asked.length = 0
  const pages = useProjectPages(() => {})
  return { ...pages, shown: () => pages.projects.value.map(({ id }) => id) }
}

test('canvases that come and go between two pages are neither skipped nor shown twice', async () => {
  const { fetchProjects, loadMore, projects, shown, has_more } = open(numbered(100, 45))
  await fetchProjects()
  stored = stored.filter((id) => id !== '105')
  projects.value = projects.value.filter(({ id }) => id !== '105')
  // With 19 left, page 1 is asked for again and adds just 120, the canvas that moved up.
  await loadMore()
  expect(shown()).toEqual(stored.slice(0, 20))
  stored = [...numbered(500, 20), ...stored]
  // Page 2 now holds the 20 already shown, so the next call goes on to page 3. The guard ends the
  // loop should has_more stay true.
  for (let guard = 0; has_more.value && guard < 9; guard++) await loadMore()
  expect(shown()).toEqual(stored.slice(20))
})

test('the list is that of the newest search and order, whatever was on its way', async () => {
  const { fetchProjects, loadMore, keyword, sort_type, shown, loading } = open(numbered(100, 45))
  await fetchProjects()
  let answer = () => {}
  gate = new Promise((resolve) => (answer = resolve))
  const overtaken = loadMore()
  keyword.value = '12'
  const first = fetchProjects()
  sort_type.value = BY_NAME
  // Shares the run of the first fetch, which must ask again because the order has changed.
  const second = fetchProjects()
  answer()
  await Promise.all([overtaken, first, second])
  expect(shown()).toEqual(['112', ...numbered(120, 10)])
  expect(asked.at(-1)).toMatchObject({ keyword: '12', sort_by: BY_NAME })
  expect(loading.value).toBe(false)
})
