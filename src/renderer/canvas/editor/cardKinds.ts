import type { Component } from 'vue'
import type { BoardNode } from '../../canvasData/board/types'
import PlainCard from './PlainCard.vue'

/** Draws each kind of card, given its `id`, `data` and whether it is `selected`. */
export const CARD_KINDS: Record<BoardNode['type'], Component> = {
  note: PlainCard,
  image: PlainCard,
  ai_card: PlainCard,
  container: PlainCard,
}
