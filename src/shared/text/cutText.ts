/** The beginning of a text. Never ends within a character that takes two code units, such as an emoji. */
export const cutText = (text: string, length: number): string =>
  text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')
