import { openMemory, WORKSPACE_TOOLS } from '..'
import type { Turn } from '..'
import { createWorkspace } from '../workspace'

/** A turn in a folder, in which nobody listens and nothing happened before. */
export const turnWith = (folder: string, changes: Partial<Turn> = {}): Turn => ({
  prompt: [{ type: 'text', text: 'Write a poem' }],
  attachments: [],
  history: [],
  memory: { steps: [], add: () => {}, replace: () => {} },
  systemPrompt: '',
  situation: '',
  model: 'm',
  workspace: createWorkspace(folder),
  seen: new Map(),
  tools: WORKSPACE_TOOLS,
  signal: new AbortController().signal,
  emit: () => {},
  sign: () => {},
  receive: async () => [],
  ask: async () => ({ 'q-0': 'short' }),
  approve: async () => false,
  file: () => {},
  fail: () => {},
  tell: () => {},
  afterEnd: () => {},
  forgetEnd: () => {},
  ...changes,
})

/** What earlier turns in this folder left, as it is read after a start. */
export function memoryIn(folder: string): Turn['memory'] {
  const { steps, add, replace } = openMemory(folder)
  return {
    steps,
    add: (step) => add({ offset: 0, ...step }),
    replace: (step) => replace({ offset: 0, ...step }),
  }
}
