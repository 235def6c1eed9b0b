import { isRecord } from '../../src/shared/isRecord'
import { REFUSED_BY_USER } from '../../src/shared/localRuntime'
import type { Turn } from '../types'
import { withTool } from '../updates'
import type { Approve } from '../workspace'
import type { Arguments, Call, Output, Schema, Tool } from './tool'

/** Arguments of these names are files and folders, by whatever tool they are taken. */
const PATHS = ['file_path', 'path']

const toOutput = (result: string | Output): Output =>
  typeof result === 'string' ? { text: result } : result

function findTool({ tools }: Turn, name: string): Tool {
  const tool = tools.find((one) => one.name === name)
  if (!tool) throw new Error(`There is no tool "${name}".`)
  return tool
}

const isOfType = (value: unknown, type: Schema['type']): boolean => {
  if (type === 'array') return Array.isArray(value)
  return type === 'object' ? isRecord(value) : typeof value === type
}

/** What was asked for, and nothing else: an agent may leave out or mix up any part of it. */
function fitted(value: unknown, schema: Schema, name = ''): unknown {
  const { type, items, properties, required = [] } = schema
  if (!isOfType(value, type)) throw new Error(`"${name || 'arguments'}" must be given as ${type}`)
  if (items)
    return (value as unknown[]).map((one, index) => fitted(one, items, `${name}[${index}]`))
  if (!properties) return value
  const given = value as Arguments
  const parts = Object.entries(properties)
    .filter(([part]) => (given[part] ?? undefined) !== undefined || required.includes(part))
    .map(([part, below]) => [part, fitted(given[part], below, name ? `${name}.${part}` : part)])
  return Object.fromEntries(parts)
}

function createCall(turn: Turn, { name }: Tool, id: string, args: Arguments): Call {
  const approve: Approve = async (reason) => {
    if (!(await turn.approve({ toolCallId: id, toolName: name, reason })))
      throw new Error(REFUSED_BY_USER)
  }
  const reach: Call['reach'] = (given, access) => turn.workspace.reach(given, access, approve)
  return { id, args, turn, approve, reach }
}

/** Puts a tool to work, and shows it while it is; answers what the agent reads. */
export async function useTool(
  turn: Turn,
  name: string,
  given: Arguments,
  /** The name under which the call is shown already. */
  shownAs: () => string | undefined = () => undefined,
): Promise<Output> {
  const tool = findTool(turn, name)
  const { properties, required } = tool
  const args = fitted(given, { type: 'object', properties, required }) as Arguments
  for (const each of PATHS) if (args[each]) args[each] = turn.workspace.nameOf(args[each])
  if (tool.showsItself) return toOutput(await tool.run(createCall(turn, tool, '', args)))
  const subject = tool.subject && args[tool.subject]
  const title = !subject ? name : tool.subject === 'file_path' ? subject : `${name} ${subject}`
  const shown = { id: shownAs(), name, title, kind: tool.kind, path: args.file_path, input: args }
  return withTool(turn, shown, async (id) => {
    const output = toOutput(await tool.run(createCall(turn, tool, id, args)))
    return { value: output, ...output }
  })
}
