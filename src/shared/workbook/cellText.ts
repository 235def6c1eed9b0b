import { utils } from '@e965/xlsx'
import type { CellObject } from '@e965/xlsx'
import { toDigits, toWords } from './chineseNumber'
import type { NumberStyle } from './chineseNumber'

/** What a number's format may hold; texts in quotes and single signs stay as they are. */
const PART_RE =
  /"[^"]*"|\\.|\[(?:\$-|DBNum)[^\]]*\]|\[[^\]]*\]|上午\/下午|G\/通用格式|General|a{3,4}|[\u0080-\uffff]+/gi

const WEEKDAYS = '日一二三四五六'

/** A format as the reader knows it, which is as English programs write it. */
function toKnownPart(part: string, value: CellObject['v']): string {
  if (/^["\\]/.test(part)) return part
  if (/^\[(?:\$-|DBNum)/i.test(part)) return ''
  if (part.startsWith('[')) return part
  if (part === '上午/下午') return 'AM/PM'
  // A student's number would end in an exponent, and a unit after it be lost.
  if (/^G/i.test(part)) return Number.isSafeInteger(value) && Number(value) >= 0 ? '0' : 'General'
  if (/^a/i.test(part)) {
    const day = WEEKDAYS[(Math.floor(Number(value)) + 6) % 7]
    return `"${part.length > 3 ? '星期' : ''}${day}"`
  }
  // Signs such as "¥" may stand there without quotes.
  return `"${part}"`
}

/** Years and fixed places digit by digit, all else as it is spoken. */
function inChinese(text: string, format: string, style: NumberStyle): string {
  const isSpoken = /General|G\/通用格式/i.test(format)
  return text.replace(/\d+/g, (digits, at: number) =>
    text[at - 1] !== '.' && (isSpoken || (/[md]/i.test(format) && digits.length < 3))
      ? toWords(digits, style)
      : toDigits(digits, style),
  )
}

/** As the cell shows its value. Programs that don't calculate leave formulas without a result. */
export function cellText(cell?: CellObject): string {
  if (!cell) return ''
  if (cell.t === 'z') return cell.f ? `=${cell.f}` : ''
  const format = String(cell.z ?? 'General')
  const z = format.replace(PART_RE, (part) => toKnownPart(part, cell.v))
  const text = utils.format_cell({ ...cell, z })
  const style = /\[DBNum([12])\]/i.exec(format)?.[1]
  if (style) return inChinese(text, format, Number(style) as NumberStyle)
  return format.includes('上午/下午') ? text.replace('AM', '上午').replace('PM', '下午') : text
}
