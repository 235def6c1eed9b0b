import type { Picture } from '../attachments/attachments'
import type { Turn } from '../types'
import type { ToolCall } from '../updates'
import type { Access, Approve } from '../workspace'

export type Arguments = Record<string, any>

/** One use of a tool. */
export interface Call {
  id: string
  args: Arguments
  turn: Turn
  approve: Approve
  /** Where a file really lies that the agent has named. */
  reach(given: string, access: Access): Promise<string>
}

export interface Output {
  /** What the agent reads. */
  text: string
  /** What became of a file, for the user. */
  diff?: { path: string; oldText?: string; newText: string }
  /** The file that the call names, as the agent knows it now. */
  version?: string
  /** What the agent is to look at; it follows the answers of all tools as a message of its own. */
  pictures?: Picture[]
}

/** What an argument must be, in the words that models are told. */
export interface Schema {
  type: 'string' | 'array' | 'number' | 'boolean' | 'object'
  description?: string
  enum?: string[]
  items?: Schema
  properties?: Record<string, Schema>
  required?: string[]
}

export interface Tool {
  name: string
  kind: ToolCall['kind']
  description: string
  properties: Record<string, Schema>
  required: string[]
  /** The argument that says what the call is about. */
  subject?: string
  /** It does more than look. */
  changes?: boolean
  /** It shows the user something else than a tool at work. */
  showsItself?: boolean
  run(call: Call): Promise<string | Output>
}

export const text = { type: 'string' } as const
