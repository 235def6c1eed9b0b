import type { ToolCallBlockRecord } from '../../src/renderer/conversation/chatTurn'

/** A tool call by which an agent shows a drawing. */
export const drawingCall = (widgetCode: string, id = 'drawing'): ToolCallBlockRecord => ({
  id,
  type: 'tool_call',
  createdAt: 0,
  toolCallId: id,
  title: 'Drawing',
  status: 'completed',
  contents: [],
  locations: [],
  parentToolUseId: null,
  lastUpdateAt: 0,
  widget: { title: '', widgetCode, renderMode: 'svg' },
})
