import { inject, provide } from 'vue'
import type { EmitFn, InjectionKey, ShortEmitsToObject } from 'vue'
import type { ChatTurn } from '../conversation/chatTurn'

/** What a user asks for in a turn, for the page that hosts the conversation. */
export interface TurnEvents {
  clickPath: [path: string]
  clickFile: [path: string]
  /** All files of the task, or all that it changed. */
  viewArtifacts: []
  viewChanges: []
  clickSuggest: [text: string]
  approvalDecision: [requestId: string, decision: 'allow' | 'deny']
  switchModelRetry: [modelId: string]
  configKey: []
  /** The block whose turn it was. */
  retryAction: [blockId: string]
  rebuildSandbox: []
  reconnectAction: []
  backAction: []
  contextmenuFile: [event: MouseEvent, file: { name: string; path: string }]
  regenerate: [turnId: string]
  /** One of its cards is on its way to the canvas. */
  dragCard: [turn: ChatTurn]
  copy: [turnId: string, text: string]
}

type RaiseTurnEvent = EmitFn<ShortEmitsToObject<TurnEvents>>

const RAISE: InjectionKey<RaiseTurnEvent> = Symbol('turnEvents')

/** The list raises all of them, so that nothing between it and a button has to hand them up. */
export const provideTurnEvents = (emit: RaiseTurnEvent) => provide(RAISE, emit)

export const useTurnEvents = (): RaiseTurnEvent => inject(RAISE)!
