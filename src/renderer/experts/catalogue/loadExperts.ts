/*
 * Loads the categories and the complete expert list side by side. A failure of the list rejects
 * the whole load, while failed categories merely come back empty.
 */
import { toNumber, toRows } from '../../backend/readRows'
import { getExpertConfig, getExpertList } from './expertRequests'
import type { Expert, ExpertField } from './expert'
import { mapField, mapListItemToExpert } from './readExperts'

const FETCH_PAGE_SIZE = 100
const FILTER = { category: 4, list_type: 1, search_type: 'expert', is_crv: true }

/** Pages shift while experts come and go, so that one may be told twice. */
async function loadList(): Promise<Expert[]> {
  const experts = new Map<string | number, Expert>()
  for (let page = 1, told = 0; ; page++) {
    const reply = await getExpertList({ ...FILTER, page, page_size: FETCH_PAGE_SIZE })
    const rows = toRows(reply.data_list)
    const known = experts.size
    for (const expert of rows.map(mapListItemToExpert)) {
      // Experts without a code are told apart by id. A Map keeps the text "7" and the number 7 as
      // different keys, so codes and ids can't collide.
      const key = expert.agent_code || expert.id
      if (expert.name && !experts.has(key)) experts.set(key, expert)
    }
    told += rows.length
    // Repeats count towards told, but not towards experts. With a total of 250 and pages of 100,
    // told goes 100, 200, 250 and the third page is the last; a page without a new expert, such as
    // an empty one, ends the loop earlier.
    if (experts.size === known || told >= toNumber(reply.total)) return [...experts.values()]
  }
}

/** Without its categories, the list is still worth showing. */
const loadFields = (): Promise<ExpertField[]> =>
  getExpertConfig().then(
    ({ field_list }) => toRows(field_list).map(mapField),
    () => [],
  )

export async function loadExperts(): Promise<{ fields: ExpertField[]; experts: Expert[] }> {
  const [fields, experts] = await Promise.all([loadFields(), loadList()])
  return { fields, experts }
}
