/*
 * Builds turns and blocks for tests from a few words of content. Each factory fills in plain
 * defaults and spreads the caller's fields last, so that any of them can be overridden.
 */
import type { ChatTurn, TurnBlock } from '../../conversation/chatTurn'

/**
 * Shared by all factories and not reset, so an id depends on what was built before: read it from
 * the record instead of writing it out.
 */
let count = 0
const nextId = () => `id-${++count}`
type BlockOf<Type> = Extract<TurnBlock, { type: Type }>

const block = { createdAt: 0 }
const prose = { ...block, isStreaming: false, isOpen: false, parentToolUseId: null }

export const text = (content: string, more: Partial<BlockOf<'text'>> = {}): TurnBlock => ({
  ...prose,
  id: nextId(),
  type: 'text',
  content,
  ...more,
})

export const thinking = (content: string, more: Partial<BlockOf<'thinking'>> = {}): TurnBlock => ({
  ...prose,
  id: nextId(),
  type: 'thinking',
  startedAt: 0,
  content,
  ...more,
})

/**
 * Returns its own block type rather than the union, so a test can read its fields without
 * narrowing.
 */
export const toolCall = (
  title: string,
  more: Partial<BlockOf<'tool_call'>> = {},
): BlockOf<'tool_call'> => ({
  ...block,
  id: nextId(),
  type: 'tool_call',
  toolCallId: nextId(),
  title,
  status: 'completed',
  contents: [],
  locations: [],
  parentToolUseId: null,
  lastUpdateAt: 0,
  ...more,
})

/** A finished turn, unless told otherwise. */
export const turn = (
  content: string,
  blocks: TurnBlock[],
  {
    userMessage,
    ...more
  }: Partial<Omit<ChatTurn, 'userMessage'>> & {
    /**
     * Merged field by field, so a part of it keeps the generated id and the content.
     */
    userMessage?: Partial<ChatTurn['userMessage']>
  } = {},
): ChatTurn => ({
  id: nextId(),
  userMessage: { id: nextId(), content, ...userMessage },
  blocks,
  status: 'completed',
  artifacts: [],
  createdAt: 0,
  ...more,
})
