import type { WorkspaceState } from '../types'

export const WORKING_KINDS = new Set([
  'user_message_chunk',
  'agent_message_chunk',
  'agent_thought_chunk',
  'tool_call',
  'tool_call_update',
  'plan',
])

/** Shows a turn as running that another page, or this one before a restart, has sent. */
export function followAgent(
  { isPrompting, isPromptSent }: Pick<WorkspaceState, 'isPrompting' | 'isPromptSent'>,
  kind: string,
): void {
  if (kind === '__spindrel_session_end_turn') isPrompting.value = isPromptSent.value = false
  else if (WORKING_KINDS.has(kind)) isPrompting.value = isPromptSent.value = true
}
