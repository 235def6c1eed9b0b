import path from 'node:path'
import {
  createAgentSession,
  createWorkspace,
  openMemory,
  openTranscript,
  receiveAttachments,
  WORKSPACE_TOOLS,
} from '..'
import type { Agent, SessionOptions } from '..'

/** A session over a folder, which also keeps its past: as after a start, with nobody there to listen. */
export function sessionIn(folder: string, agent: Agent, changes: Partial<SessionOptions> = {}) {
  const workspace = createWorkspace(folder)
  return createAgentSession({
    agent,
    transcript: openTranscript(path.join(folder, '.transcript'), (line) => line),
    memory: openMemory(path.join(folder, '.memory')),
    workspace,
    tools: WORKSPACE_TOOLS,
    systemPrompt: () => '',
    receive: (prompt, signal) => receiveAttachments(prompt, workspace, signal),
    ask: async () => undefined,
    listener: { onRecord: () => {}, onFile: () => {} },
    ...changes,
  })
}
