/*
 * Turns loosely typed backend rows into the expert types, so that views needn't know field names
 * such as icon, desc or chat_cnt. The list carries an expert's tags on the row itself, whereas the
 * detail view keeps them in a nested expert_info.
 */
import { toNumber, toRow, toRows, toText } from '../../backend/readRows'
import type { Row } from '../../backend/readRows'
import type { Expert, ExpertField, ExpertInfo } from './expert'

/**
 * Only a literal true counts as hot; 1 or "true" gives false.
 */
export const mapField = ({ id, name, is_hot }: Row): ExpertField => ({
  id: toNumber(id),
  name: toText(name),
  isHot: is_hot === true,
})

/**
 * Takes the object to read from, because the list has these fields on the row and the detail view
 * has them inside expert_info.
 */
const plugin = (row: Row) => ({
  plugin_name: toText(row.plugin_name),
  plugin_url: toText(row.plugin_url),
  marketplace: toText(row.marketplace),
})

export const mapListItemToExpert = (row: Row): Expert => ({
  id: toNumber(row.id),
  agent_code: toText(row.agent_code),
  name: toText(row.name),
  avatar: toText(row.icon),
  description: toText(row.desc),
  certification: toText(row.certification),
  chatCnt: toNumber(row.chat_cnt),
  fieldTags: toRows(row.expert_field).map(mapField),
  majorTags: toRows(row.major_info).map(mapField),
  identityTags: toRows(row.identity_info).map(mapField),
  ...plugin(row),
})

/**
 * The bio repeats the description and there are no projects. getDetail in the store spreads the
 * local details over this result, so these values stand only where those give none.
 */
export function mapViewToExpertInfo(view: unknown): ExpertInfo {
  const row = toRow(view)
  const details = toRow(row.expert_info)
  const description = toText(row.desc)
  // Anything but an array counts as no questions, which keeps the map below from failing.
  const questions = Array.isArray(row.preset_questions) ? row.preset_questions : []
  return {
    id: toNumber(row.id),
    agent_code: toText(row.agent_code),
    name: toText(row.name),
    avatar: toText(row.icon),
    school: toText(toRows(details.identity_info)[0]?.name),
    tags: toRows(details.field_info)
      .map(({ name }) => toText(name))
      .filter(Boolean),
    chatCnt: toNumber(row.chat_cnt),
    description,
    questions: questions.map(toText).filter(Boolean),
    subtitle: toText(details.certification),
    bio: description,
    projects: [],
    ...plugin(details),
  }
}
