import { decoded } from '../../../../shared/decoded'
import type { ChatTurn } from '../../chatTurn'
import { isHiddenParagraph, stripOrganizeSystemInstruction } from '../hiddenMarkers'
import { SKILL_HUB_GUIDE_TAG } from '../skillInstallGuide'
import { SKILL_LOCK_TAG } from '../skillLock'
import { withoutAttachedFileMarks } from './attachedFileMarks'

/** What the user wrote, and what the chat beside a canvas noted about it. */
export interface UserQuery extends Pick<
  ChatTurn,
  | 'expertName'
  | 'expertId'
  | 'expertAvatar'
  | 'expertRole'
  | 'cardSource'
  | 'cardStage'
  | 'sourceImages'
  | 'sourceImageNames'
> {
  content: string
}

const USER_QUERY_RE = /<user_query(?=[\s>])((?:"[^"]*"|[^">])*)>([\s\S]*?)<\/user_query>/

function readList(value: string | undefined): string[] {
  try {
    const list: unknown = JSON.parse(decoded(value ?? ''))
    return Array.isArray(list) ? list.filter((item) => typeof item === 'string') : []
  } catch {
    return []
  }
}

const isCardSource = (value: unknown) => value === 'critique' || value === 'question'

function readAttributes(text: string): Omit<UserQuery, 'content'> {
  const values = Object.fromEntries(
    [...text.matchAll(/(\w+)="([^"]*)"/g)].map(([, name, value]) => [name, value!]),
  )
  const given = (name: string) => decoded(values[name] ?? '')
  const fields = {
    expertName: values.expert_name,
    expertId: given('expert_id'),
    expertAvatar: given('expert_avatar'),
    expertRole: given('expert_role'),
    cardSource: isCardSource(values.card_source) ? values.card_source : undefined,
    cardStage: given('card_stage'),
    sourceImages: readList(values.source_images).filter(Boolean),
    sourceImageNames: readList(values.source_image_names),
  }
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value?.length))
}

/** What the page itself writes around the user's words, by its exact form: all else was typed. */
const BLOCKS = [
  SKILL_LOCK_TAG,
  SKILL_HUB_GUIDE_TAG,
  // Of earlier versions.
  'current_time',
  'compressed_context',
]
const BLOCKS_RE = new RegExp(`^(?:\\s*<(${BLOCKS.join('|')})>[^]*?</\\1>)+`)
const ADDRESS_LINES_RE = /^(?:@(?:\/|[a-z][a-z\d+.-]*:).*\n+)+/i
const LAST_RULE_OF_ROLE_RE = /【插件保密】|\[Plugin confidentiality\]/

/** An expert's description may bring empty lines into a role, which ends with the same rule always. */
function withoutRole(text: string): string {
  if (!isHiddenParagraph(text)) return text
  const role = stripOrganizeSystemInstruction(text.slice(1))
  const end = text.indexOf('\n\n', Math.max(0, role.search(LAST_RULE_OF_ROLE_RE)))
  return end < 0 ? '' : withoutRole(text.slice(end).trimStart())
}

function wordsIn(prompt: string): string {
  const text = withoutAttachedFileMarks(prompt).replace(BLOCKS_RE, '').trimStart()
  const role = text.replace(ADDRESS_LINES_RE, '')
  // Addresses stand before a role, or else the user wrote them.
  return stripOrganizeSystemInstruction(withoutRole(isHiddenParagraph(role) ? role : text)).trim()
}

/** Takes a prompt that comes back from the agent for what its user typed. */
export function parseUserQueryText(text: string): UserQuery {
  const envelope = USER_QUERY_RE.exec(text)
  if (!envelope) return { content: wordsIn(text) }
  return { content: envelope[2]!, ...readAttributes(envelope[1]!) }
}
