/*
 * Gives a model five tools and runs the ones it calls. The table holds for each tool both its
 * schema and its code; toolDefinitions publishes the schemas, and runTool finds a tool by name,
 * has readArguments check the JSON arguments against the same schema, then lets the tool act on
 * the turn. Results and failures alike come back as text for the model to read.
 */
import { askUser } from '../askUser'
import { fileTools } from '../fileTools'
import type { Question, Turn } from '../types'
import { showPlan } from '../updates'
import type { PlanEntry } from '../updates'
import { sandboxPath } from '../workspace'

type Arguments = Record<string, any>

interface Tool {
  description: string
  /**
   * Only these two types are allowed because readArguments can check no others. Further rules,
   * such as enum or items, are published but not checked there.
   */
  properties: Record<string, { type: 'string' | 'array'; [rule: string]: unknown }>
  required: string[]
  run(turn: Turn, args: Arguments): Promise<string>
}

/**
 * Without "as const" the type would widen to string and no longer fit Tool.
 */
const text = { type: 'string' } as const

const TOOLS: Record<string, Tool> = {
  read_file: {
    description: 'Read a text file of the workspace.',
    properties: { path: text },
    required: ['path'],
    run: (turn, { path }) => fileTools(turn).read(sandboxPath(path)),
  },
  write_file: {
    description: 'Create a text file in the workspace, or replace its content.',
    properties: { path: text, content: text },
    required: ['path', 'content'],
    async run(turn, { path: given, content }) {
      const path = sandboxPath(given)
      await fileTools(turn).write(path, content)
      return `Written: ${path}`
    },
  },
  list_files: {
    description: 'List files and folders below a folder of the workspace.',
    properties: { path: { ...text, description: 'Default /workspace' } },
    required: [],
    // The default takes effect because readArguments leaves out an optional argument that is
    // absent or null.
    async run(turn, { path = '/workspace' }) {
      const entries = await fileTools(turn).list(sandboxPath(path))
      return (
        entries.map((entry) => `${entry.path}${entry.isFolder ? '/' : ''}`).join('\n') || '(empty)'
      )
    },
  },
  update_plan: {
    description: 'Show the user the steps of the task and how far each of them is.',
    properties: {
      entries: {
        type: 'array',
        items: {
          type: 'object',
          properties: {
            content: text,
            status: { type: 'string', enum: ['pending', 'in_progress', 'completed'] },
          },
          required: ['content', 'status'],
        },
      },
    },
    required: ['entries'],
    async run(turn, { entries }) {
      showPlan(turn, entries as PlanEntry[])
      return 'Shown'
    },
  },
  ask_user: {
    description: 'Ask the user when the task can be understood in different ways.',
    properties: {
      question: text,
      options: { type: 'array', items: text, description: 'Two to four short answers' },
    },
    required: ['question'],
    async run(turn, { question, options = [] }) {
      const choices = (options as string[]).map((label) => ({ label, value: label }))
      // The id is the key under which the answer is looked up below.
      const asked: Question = { id: 'question', question, options: choices }
      const answers = await askUser(turn, [asked])
      return answers ? String(answers.question ?? '') : 'The user did not answer.'
    },
  },
}

export const toolDefinitions = Object.entries(TOOLS).map(([name, tool]) => ({
  type: 'function',
  function: {
    name,
    description: tool.description,
    parameters: { type: 'object', properties: tool.properties, required: tool.required },
  },
}))

/** A model may leave out or mix up what it was asked for. */
function readArguments({ properties, required }: Tool, text: string): Arguments {
  // No arguments at all, or a bare null, count as an empty object; broken JSON throws, which
  // runTool reports.
  const given = (JSON.parse(text || '{}') ?? {}) as Arguments
  const args: Arguments = {}
  for (const [name, { type }] of Object.entries(properties)) {
    // Null counts as left out: skipped if optional, refused by the type check if required.
    const value = given[name] ?? undefined
    if (value === undefined && !required.includes(name)) continue
    // typeof reports an array as "object", so arrays need a test of their own.
    const isFitting = type === 'array' ? Array.isArray(value) : typeof value === type
    if (!isFitting) throw new Error(`"${name}" must be given as ${type}`)
    args[name] = value
  }
  return args
}

/** What went wrong is told to the model, which may find another way. */
export async function runTool(turn: Turn, name: string, args: string): Promise<string> {
  // An inherited name such as "toString" must not pass for a tool.
  const tool = Object.hasOwn(TOOLS, name) ? TOOLS[name] : undefined
  if (!tool) return `There is no tool "${name}".`
  try {
    // The await keeps a rejected run inside this try; returning the bare promise would bypass the
    // catch.
    return await tool.run(turn, readArguments(tool, args))
  } catch (error) {
    return `Failed: ${(error as Error).message}`
  }
}
