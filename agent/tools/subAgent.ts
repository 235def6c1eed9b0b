import { text } from './tool'
import type { Tool } from './tool'

/** Has another agent work on something, and answers what it says in the end. */
export type Delegate = (prompt: string, signal: AbortSignal) => Promise<string>

export const subAgentTool = (delegate: Delegate): Tool => ({
  name: 'task',
  kind: 'think',
  description:
    'Give a piece of work to another agent, which sees nothing of this conversation: tell it all that it needs. It answers once.',
  properties: { description: { ...text, description: 'Three to five words' }, prompt: text },
  required: ['description', 'prompt'],
  subject: 'description',
  changes: true,
  run: ({ args, turn }) => delegate(args.prompt, turn.signal),
})
