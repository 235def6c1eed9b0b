import type { InitSessionParams } from '../../../../shared/hostServices'
import type { SessionInit, WorkspaceContext } from '../types'

/** Product scene of the main chat, as the backend knows it. */
const CONVERSATION_SCENE = 'Corvale'

export const sessionParams = (
  { taskId, taskType, uiModelId }: WorkspaceContext,
  { systemPrompt = '', expertList = [] }: SessionInit,
): InitSessionParams => ({
  sessionKey: taskId(),
  featureType: 'chat',
  scene: 'chat',
  conversationScene: CONVERSATION_SCENE,
  systemPrompt,
  expertList,
  selectedModel: uiModelId(),
  taskType: taskType(),
})
