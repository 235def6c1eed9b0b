/*
 * Builds turns, blocks and artifacts with plain defaults for tests. Where a builder takes fields,
 * they are spread last, so a named one wins over its default. Ids are fixed: a case with two turns
 * has to give them different ids itself.
 */
import { fileNameOf } from '../../../../shared/artifactPaths'
import type { ChatTurn, TextBlockRecord, ToolCallBlockRecord, TurnArtifact } from '../../chatTurn'

/** Records for tests: whole, so that only what a case is about has to be named. */
export const aTurn = (fields: Partial<ChatTurn> = {}): ChatTurn => ({
  id: 'turn_1',
  userMessage: { id: 'user_1', content: '' },
  blocks: [],
  status: 'completed',
  artifacts: [],
  createdAt: 0,
  ...fields,
})

/**
 * Still being written, unlike the tool call below, which is completed by default; its id differs
 * from that one's, so both fit into one turn.
 */
export const aText = (content: string): TextBlockRecord => ({
  id: 'block_1',
  type: 'text',
  content,
  isStreaming: true,
  isOpen: true,
  parentToolUseId: null,
  createdAt: 0,
})

export const aToolCall = (fields: Partial<ToolCallBlockRecord> = {}): ToolCallBlockRecord => ({
  id: 'block_2',
  type: 'tool_call',
  toolCallId: 'call_1',
  title: '',
  status: 'completed',
  contents: [],
  locations: [],
  parentToolUseId: null,
  lastUpdateAt: 0,
  createdAt: 0,
  ...fields,
})

export const anArtifact = (path: string, fields: Partial<TurnArtifact> = {}): TurnArtifact => ({
  name: fileNameOf(path),
  path,
  language: '',
  ...fields,
})
