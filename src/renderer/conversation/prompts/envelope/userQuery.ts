import { decoded } from '../../../../shared/decoded'
import type { ChatTurn } from '../../chatTurn'
import { isHiddenParagraph } from '../hiddenMarkers'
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

/** Lines that only hold an attachment's address. Other lines that begin with "@" speak to someone. */
const ADDRESS_LINE_RE = /^@(?:\S*[^\S\n]*|(?:\/|[a-z]:[\\/]|[a-z][a-z\d+.-]*:\/\/).*)(?:\n|$)/gim

/** The underscore tells hidden blocks from the markup that a user may write about. */
const HIDDEN_BLOCK_RE = /<([a-z]+(?:_[a-z]+)+)>[\s\S]*?<\/\1>/g

const HEADING_LINE_RE = /^###.*(?:\n|$)/gm

const withoutMarkedLines = (text: string) =>
  text.replace(ADDRESS_LINE_RE, '').replace(HEADING_LINE_RE, '').trimEnd()

function withoutHiddenParts(text: string, hasAttachments: boolean): string {
  const paragraphs = withoutAttachedFileMarks(text)
    .replace(HIDDEN_BLOCK_RE, '')
    .split(/\n{2,}/)
    .filter((paragraph) => !isHiddenParagraph(withoutMarkedLines(paragraph)))
  const words = paragraphs.map(withoutMarkedLines).filter(Boolean).join('\n\n').trim()
  // Nobody sends nothing: then such lines were the user's own.
  return words || hasAttachments ? words : paragraphs.join('\n\n').trim()
}

/** Takes a prompt that comes back from the agent for what its user typed. */
export function parseUserQueryText(text: string, hasAttachments = false): UserQuery {
  const envelope = USER_QUERY_RE.exec(text)
  if (!envelope) return { content: withoutHiddenParts(text, hasAttachments) }
  return { content: envelope[2]!, ...readAttributes(envelope[1]!) }
}
