/*
 * Fetches the market's lists and turns their loosely typed rows into records the pages can rely
 * on. Each fetch gets a body from requestMarketJson, takes the rows out with toRows and passes
 * every field it keeps through toText or toNumber. Failures aren't caught here, so the caller gets
 * the error with its text.
 */
import { toNumber, toRows, toText } from '../../backend/readRows'
import type { Row } from '../../backend/readRows'
import type { Locale } from '../../i18n/locales'
import { requestMarketJson } from './requestMarketJson'

const LISTS = '/zobrin/quenloft/v1'
const CRV_SKILL_CATEGORY_LIST_PATH = `${LISTS}/crv-skill/category/list`
const CRV_SKILL_LIST_PATH = `${LISTS}/crv-skill/list`
const CRV_ACTIVITY_LIST_PATH = `${LISTS}/crv-activity/list`

export interface MarketSkillCategory {
  id: number
  name: string
  color: string
}

export interface MarketSkill {
  slug: string
  name: string
  description: string
  categoryId: number
}

export interface Activity {
  id: number
  title: string
  description: string
  coverUrl: string
  /** Seconds since 1970, as the end. */
  startAt: number
  /**
   * 0 when the row has no readable end, so 0 isn't to be taken for a moment in time.
   */
  endAt: number
  linkUrl: string
}

export async function fetchSkillCategories(lang: Locale): Promise<MarketSkillCategory[]> {
  const { items } = await requestMarketJson(CRV_SKILL_CATEGORY_LIST_PATH, { lang })
  return toRows(items).map(({ id, name, color }) => ({
    id: toNumber(id),
    name: toText(name),
    color: toText(color),
  }))
}

/**
 * Asks for one page and looks for no further one. The keys of the query go into the address as
 * they are spelt here.
 */
export async function fetchSkills(query: {
  lang: Locale
  page: number
  page_size: number
}): Promise<MarketSkill[]> {
  const { items } = await requestMarketJson(CRV_SKILL_LIST_PATH, query)
  return toRows(items).map(({ slug, name, description, category_id }) => ({
    slug: toText(slug),
    name: toText(name),
    description: toText(description),
    categoryId: toNumber(category_id),
  }))
}

const toActivity = (row: Row): Activity => ({
  id: toNumber(row.id),
  title: toText(row.title),
  description: toText(row.description),
  coverUrl: toText(row.cover_url),
  startAt: toNumber(row.start_at),
  endAt: toNumber(row.end_at),
  linkUrl: toText(row.link_url),
})

export async function fetchActivities(
  lang: Locale,
): Promise<{ items: Activity[]; banners: Activity[] }> {
  // Both lists come in one body with rows of the same shape, and a missing one gives an empty
  // array.
  const { items, banners } = await requestMarketJson(CRV_ACTIVITY_LIST_PATH, { lang })
  return { items: toRows(items).map(toActivity), banners: toRows(banners).map(toActivity) }
}
