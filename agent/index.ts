import { createModelAgent } from './model/modelAgent'
import type { ModelSettings } from './model/settings'
import { createPracticeAgent } from './practice/practiceAgent'
import type { Agent } from './types'

export type * from './types'
export { receiveAttachments } from './attachments/attachments'
export type { Attachment } from './attachments/attachments'
export { plainName } from './attachments/keepFile'
export { pictureType } from './attachments/pictureType'
export { listModels } from './model/service/listModels'
export { createAgentSession } from './session/agentSession'
export type * from './session/agentSession'
export { conversationOf, outputOf } from './session/conversation'
export { createOpenRequests } from './session/openRequests'
export { openMemory } from './session/memory'
export type { Memory } from './session/memory'
export { readPrompt } from './session/readPrompt'
export { continues, isPiece, joined } from './session/joinPieces'
export { endBrokenTurn } from './session/endBrokenTurn'
export { isUpdate, isUserMessage } from './session/records'
export type * from './session/records'
export type { Transcript } from './session/transcript'
export { openTranscript } from './session/transcript'
export { expertInstructions } from './experts'
export { insideFolder, realPathOf } from './insideFolder'
export * from './tools'
export { userWords } from './userWords'
export { createWorkspace } from './workspace'
export type { Access, Reason, Workspace } from './workspace'
export { createModelAgent, createPracticeAgent }

/** A real model when one is named in the environment, else the practice agent. */
export function createAgent(
  env: NodeJS.ProcessEnv,
  /** What is known of a model by its name. */
  lookUp: (model: string) => Pick<ModelSettings, 'contextWindow' | 'maxTokens'> | undefined,
): Agent {
  const { AGENT_MODEL_URL: url, AGENT_MODEL_KEY: key = '', AGENT_MODEL: model } = env
  if (!url || !model) return createPracticeAgent('environment')
  const { contextWindow, maxTokens } = lookUp(model) ?? {}
  return createModelAgent({ url, key, model, contextWindow, maxTokens })
}
