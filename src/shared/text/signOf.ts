import { codePoint } from 'dingbat-to-unicode'

/** Signs that most fonts have, and those that look like them. */
const ALIKE = Object.entries({
  '•': '⦁🞄',
  '●': '⚫⬤⏺',
  '○': '⭘🞅🞆🞈',
  '◎': '🞊',
  '▪': '◾',
  '■': '◼⬛⏹',
  '□': '🞎🞏🞐⬜',
  '☑': '🗹',
  '☒': '🗷🗵',
  '✓': '🗸',
  '✗': '🗶',
  '►': '▶🞂⯈⏵',
  '➢': '⮚⮞',
  '→': '🡪🡢🡒',
  '➔': '🡺🡆',
})

/** What a letter shows in a font of signs, which only some systems have. */
export function signOf(font: string, code: number): string | undefined {
  // Such fonts have their letters at the start of a private range as well.
  const sign = codePoint(font, code >= 0xf000 ? code - 0xf000 : code)?.string
  return ALIKE.find(([, others]) => sign && others.includes(sign))?.[0] ?? sign
}
