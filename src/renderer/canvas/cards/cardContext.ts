import { inject } from 'vue'
import type { InjectionKey } from 'vue'
import type { PocketDetails } from '../../pocket/types'
import type { EditorBoard, Point } from '../editor/types'

export interface StageRectangle extends Point {
  width: number
  height: number
}

/** What the editor provides to the cards on its board. */
export interface CardContext {
  board: EditorBoard
  /** Whether the card has its connection handles: under the line tool, those near the view get them first. */
  hasHandles(id: string): boolean
  onStageResizeEnd(id: string, rectangle: StageRectangle): void
  /** What is known of the pocket's pictures, by their numbers; grows while the editor is open. */
  pocketDetails(): PocketDetails
}

export const CARD_CONTEXT: InjectionKey<CardContext> = Symbol('cardContext')

export const useCardContext = (): CardContext => inject(CARD_CONTEXT)!
