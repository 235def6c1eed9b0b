import { getExpertConfig, getExpertList } from '../backend/expertRequests'
import type { Expert, ExpertField } from './expert'
import { mapField, mapListItemToExpert, toNumber, toRows } from './readExperts'

const FETCH_PAGE_SIZE = 100
const FILTER = { category: 4, list_type: 1, search_type: 'expert', is_crv: true }

async function loadList(): Promise<Expert[]> {
  const experts: Expert[] = []
  for (let page = 1; ; page++) {
    const reply = await getExpertList({ ...FILTER, page, page_size: FETCH_PAGE_SIZE })
    const rows = toRows(reply.data_list)
    experts.push(...rows.map(mapListItemToExpert))
    if (rows.length === 0 || experts.length >= toNumber(reply.total)) return experts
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
