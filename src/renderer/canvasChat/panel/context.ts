/*
 * Hands one chat workspace from the component that provides it down to its descendants, under a
 * key that is unique to this module.
 */
import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { CanvasChatWorkspace } from '../workspace/useCanvasChatWorkspace'

const CHAT_WORKSPACE_KEY: InjectionKey<CanvasChatWorkspace> = Symbol('chat-workspace-context')

export const provideChatWorkspace = (chat: CanvasChatWorkspace) => provide(CHAT_WORKSPACE_KEY, chat)

export function useChatContext(): CanvasChatWorkspace {
  // The explicit default silences Vue's own warning about a missing injection, so the error below
  // is the one signal.
  const chat = inject(CHAT_WORKSPACE_KEY, undefined)
  if (chat) return chat
  throw new Error('[ChatWorkspace] 必须在提供 CHAT_WORKSPACE_KEY 的页面内使用')
}
