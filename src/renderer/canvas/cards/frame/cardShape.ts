/** How large a kind of card is, in board units. */
export interface CardShape {
  /** Of a card that names none. */
  width: number
  minWidth: number
  maxWidth: number
  /** Without it a card may become as low as its content is. */
  minHeight?: number
  /** Without it the height follows the content alone. */
  maxHeight?: number
}
