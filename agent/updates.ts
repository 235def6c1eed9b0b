/*
 * Turns what an agent says, thinks, plans and does into updates sent through the turn's emit. A
 * tool call is announced first, then run, then closed as completed or failed under the same id. On
 * success the file version that the tool reports also goes into the turn's `seen` map, which the
 * check before a replacement reads.
 */
import { randomUUID } from 'node:crypto'
import type { Turn, UpdateMeta } from './types'

const textBlock = (text: string) => ({ type: 'text', text })

export const say = (turn: Turn, text: string, messageId?: string) =>
  turn.emit({
    sessionUpdate: 'agent_message_chunk',
    content: textBlock(text),
    ...(messageId && { messageId }),
  })

export const think = (turn: Turn, text: string) =>
  turn.emit({ sessionUpdate: 'agent_thought_chunk', content: textBlock(text) })

export interface PlanEntry {
  content: string
  status?: 'pending' | 'in_progress' | 'completed'
  priority?: 'high' | 'medium' | 'low'
}

/**
 * The entry is spread last, so its own fields win: one with only a content becomes pending and
 * medium, a completed one stays completed.
 */
export const showPlan = (turn: Turn, entries: PlanEntry[]) =>
  turn.emit({
    sessionUpdate: 'plan',
    entries: entries.map((entry) => ({ priority: 'medium', status: 'pending', ...entry })),
  })

export interface ToolCall {
  id?: string
  name: string
  title: string
  kind: 'read' | 'edit' | 'delete' | 'execute' | 'search' | 'fetch' | 'think' | 'other'
  path?: string
  input?: unknown
  parentId?: string
}

export interface ToolOutcome {
  text?: string
  diff?: { path: string; oldText?: string; newText: string }
  version?: string
}

/** Shows a tool at work around the work itself; a failure is shown and passed on. */
export async function withTool<T>(
  turn: Turn,
  call: ToolCall,
  run: (toolCallId: string) => Promise<{ value: T } & ToolOutcome>,
): Promise<T> {
  // A call that is shown already keeps its id, so these updates belong to it instead of starting a
  // second one.
  const toolCallId = call.id ?? randomUUID()
  const meta = { toolName: call.name, ...(call.parentId && { parentToolUseId: call.parentId }) }
  const locations = call.path ? [{ path: call.path }] : []
  const { title, kind, input: rawInput } = call
  turn.emit(
    {
      sessionUpdate: 'tool_call',
      toolCallId,
      title,
      kind,
      status: 'in_progress',
      locations,
      rawInput,
    },
    meta,
  )
  const finish = (status: string, fields: object, seen?: UpdateMeta['seen']) =>
    turn.emit(
      { sessionUpdate: 'tool_call_update', toolCallId, status, ...fields },
      { ...meta, ...(seen && { seen }) },
    )
  try {
    const { value, text, diff, version } = await run(toolCallId)
    const content = [
      ...(diff ? [{ type: 'diff', ...diff }] : []),
      ...(text ? [{ type: 'content', content: textBlock(text) }] : []),
    ]
    // Takes both a version and a path; a tool that reports no version leaves what was known of the
    // file as it was.
    const seen = version && call.path ? { path: call.path, version } : undefined
    // The map serves later calls at once, while the same pair in the update's meta goes out with
    // the completed call.
    if (seen) turn.seen.set(seen.path, seen.version)
    finish('completed', { content, ...(text && { rawOutput: text }) }, seen)
    return value
  } catch (error) {
    const { message } = error as Error
    // Carries no version, so a failed call never makes a file count as seen.
    finish('failed', { content: [{ type: 'content', content: textBlock(message) }] })
    throw error
  }
}
