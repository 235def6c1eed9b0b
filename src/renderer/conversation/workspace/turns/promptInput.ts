import type { ContentBlock, PromptOptions } from '../../../../shared/session'
import type { ChatSendOptions, WorkspaceContext } from '../types'

/** Content blocks hold the whole prompt; images alone go before its text. */
export function promptInput(
  text: string,
  { contentBlocks = [], imageBlocks = [] }: ChatSendOptions = {},
): string | ContentBlock[] {
  if (contentBlocks.length > 0) return contentBlocks
  return imageBlocks.length > 0 ? [...imageBlocks, { type: 'text', text }] : text
}

/** An empty model leaves the choice to the agent. */
export function promptOptions(
  { taskId, taskType, uiModelId }: WorkspaceContext,
  options: Pick<ChatSendOptions, 'expertName' | 'expertSlug' | 'systemPrompt'> = {},
): PromptOptions {
  const model = uiModelId()
  const { expertName = '', expertSlug, systemPrompt } = options
  return {
    _meta: { 'spindrel-ext': { expertName, ...(model && { model }) } },
    ...(model && { model }),
    sessionKey: taskId(),
    ...(expertSlug !== undefined && { expertSlug }),
    // A cloud agent was told when its session began.
    ...(systemPrompt && taskType() === 'local' && { systemPrompt }),
  }
}
