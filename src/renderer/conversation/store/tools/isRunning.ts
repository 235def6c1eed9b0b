/*
 * Tells whether a tool call is still open; pending counts too.
 */
import type { ToolCallBlockRecord } from '../../chatTurn'

export const isRunning = ({ status }: ToolCallBlockRecord) =>
  status === 'pending' || status === 'in_progress'
