import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import type { CanvasStore } from './canvasStore'
import { layOutLargeBoard, layOutSampleBoard } from './sampleBoards'

export interface BoardRequest {
  /** Whose canvas it becomes. */
  token: string
  /** So many pictures and notes, in place of the sample board. */
  cards?: number
  language?: 'zh' | 'en'
}

/** Undefined for a token that nobody has. */
export const createBoardLayout =
  (
    { origin }: ServiceContext,
    accounts: Accounts,
    store: CanvasStore,
    pictureOf: (id: number) => string,
  ) =>
  ({ token, cards, language }: BoardRequest): number | undefined => {
    const userId = accounts.userOf(token)?.userId
    if (!userId) return undefined
    const parts = { origin, pictureOf, language: language === 'en' ? 1 : 0 } as const
    return cards
      ? layOutLargeBoard(store, userId, parts, cards)
      : layOutSampleBoard(store, userId, parts)
  }

export type LayOutBoard = ReturnType<typeof createBoardLayout>
