/** "[DBNum1]" and "[DBNum2]" write numbers in these signs, the second as on cheques. */
const SIGNS = {
  1: { digits: '〇一二三四五六七八九', places: ' 十百千' },
  2: { digits: '零壹贰叁肆伍陆柒捌玖', places: ' 拾佰仟' },
}
const GROUPS = ['', '万', '亿', '万亿']

export type NumberStyle = keyof typeof SIGNS

/** Digit by digit, as years are read. */
export const toDigits = (digits: string, style: NumberStyle): string =>
  digits.replace(/\d/g, (digit) => SIGNS[style].digits[Number(digit)]!)

/** "12045" as "一万二千〇四十五". */
export function toWords(digits: string, style: NumberStyle): string {
  const { digits: signs, places } = SIGNS[style]
  if (digits.length > GROUPS.length * 4) return toDigits(digits, style)
  let words = ''
  let isGap = false
  for (const [index, digit] of [...digits].entries()) {
    const place = digits.length - 1 - index
    if (digit === '0') isGap = words !== ''
    else {
      words += (isGap ? signs.charAt(0) : '') + signs[Number(digit)]! + places[place % 4]!.trim()
      isGap = false
    }
    if (place % 4 > 0) continue
    if (Number(digits.slice(Math.max(0, index - 3), index + 1)) > 0) words += GROUPS[place / 4]!
    isGap = false
  }
  return words.replace(/^一十/, '十') || signs.charAt(0)
}
