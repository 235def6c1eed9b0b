import type { Turn } from '../types'
import { withTool } from '../updates'
import type { Approve } from '../workspace'
import type { Arguments, Call, Output, Tool } from './tool'

/** Arguments of these names are files and folders, by whatever tool they are taken. */
const PATHS = ['file_path', 'path']

const toOutput = (result: string | Output): Output =>
  typeof result === 'string' ? { text: result } : result

function findTool({ tools }: Turn, name: string): Tool {
  const tool = tools.find((one) => one.name === name)
  if (!tool) throw new Error(`There is no tool "${name}".`)
  return tool
}

/** An agent may leave out or mix up what it was asked for. */
function checkArguments({ properties, required }: Tool, given: Arguments): Arguments {
  const args: Arguments = {}
  for (const [name, { type }] of Object.entries(properties)) {
    const value = given[name] ?? undefined
    if (value === undefined && !required.includes(name)) continue
    const isFitting = type === 'array' ? Array.isArray(value) : typeof value === type
    if (!isFitting) throw new Error(`"${name}" must be given as ${type}`)
    args[name] = value
  }
  return args
}

function createCall(turn: Turn, { name }: Tool, id: string, args: Arguments): Call {
  const approve: Approve = async (reason) => {
    if (!(await turn.approve({ toolCallId: id, toolName: name, reason })))
      throw new Error('The user refused this.')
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
  const args = checkArguments(tool, given)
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
