/*
 * Turns tool calls and their results into a pair of notifications joined by the call's id. `call`
 * records name and locations, and `result` takes that record out again to complete its update. The
 * map thus holds just the calls still waiting for a result, until `forget` empties it.
 */
import type { SessionEvent } from '../../../../shared/localRuntime'
import type { SessionNotification } from '../../../../shared/session'

const TOOL_KINDS: Record<string, string> = {
  write: 'edit',
  edit: 'edit',
  read: 'read',
  bash: 'execute',
  pwsh: 'execute',
}
const FILE_TOOLS = ['read', 'write', 'edit']

interface ToolCall {
  name: string
  locations: Array<{ path: string }>
}

/**
 * Arguments that aren't valid JSON are passed on as the plain text.
 */
function parseArguments(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function locationsOf(name: string, input: unknown): ToolCall['locations'] {
  // The parsed input can be `null`, which can't be destructured, or a plain string, which simply
  // has no `file_path`.
  const { file_path: path } = (input ?? {}) as { file_path?: unknown }
  return FILE_TOOLS.includes(name) && typeof path === 'string' && path.trim() ? [{ path }] : []
}

/** Where the tool has really been; runtimes may leave that to the call. */
function resultLocations({ meta }: SessionEvent<'tool/result'>['data']): ToolCall['locations'] {
  // A path `b.md` with diffs for `b.md` and `c.md` gives `b.md`, `c.md`; missing and blank paths
  // drop out.
  const paths = [meta?.path, ...(meta?.diffs ?? []).map(({ path }) => path)]
  return [...new Set(paths)].flatMap((path) => (path?.trim() ? [{ path }] : []))
}

/** Tells each call of a tool once, and once what came of it. */
export function createToolNotifications() {
  const calls = new Map<string, ToolCall>()
  const meta = (toolName: string) => ({ 'spindrel-ext': { toolName } })

  return {
    forget: () => calls.clear(),

    call({ callId, name, arguments: text }: SessionEvent<'tool/call'>['data']) {
      // A repeat is ignored while the first call is still open; once its result has come, the id
      // counts as new.
      if (calls.has(callId)) return []
      const rawInput = parseArguments(text)
      const locations = locationsOf(name, rawInput)
      calls.set(callId, { name, locations })
      const update = {
        sessionUpdate: 'tool_call',
        toolCallId: callId,
        title: name,
        kind: TOOL_KINDS[name] ?? 'other',
        status: 'in_progress',
        rawInput,
        locations,
      }
      return [{ update, _meta: meta(name) }] satisfies SessionNotification[]
    },

    result(data: SessionEvent<'tool/result'>['data']) {
      const { callId, message } = data
      const found = resultLocations(data)
      const toolCallId = callId ?? message.toolCallId
      const call = calls.get(toolCallId)
      // Without its call a result has no name to show. As the record is deleted next, a second
      // result for the same id ends here too.
      if (!call) return []
      calls.delete(toolCallId)
      // The paths reported by the result take precedence; if it names none, as after a failure,
      // those of the call are repeated.
      const update = {
        sessionUpdate: 'tool_call_update',
        toolCallId,
        status: message.isError ? 'failed' : 'completed',
        content: message.content.map(({ text }) => ({
          type: 'content',
          content: { type: 'text', text },
        })),
        rawOutput: message.content,
        locations: found.length > 0 ? found : call.locations,
      }
      return [{ update, _meta: meta(call.name) }] satisfies SessionNotification[]
    },
  }
}
