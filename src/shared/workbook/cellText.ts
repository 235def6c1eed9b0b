import { SSF, utils } from '@e965/xlsx'
import type { CellObject } from '@e965/xlsx'
import { toDigits, toWords } from './chineseNumber'
import type { NumberStyle } from './chineseNumber'

/** Dates and times as the system has them, which office programs write as an English one does. */
const SYSTEM_FORMATS: [written: RegExp, shown: string][] = [
  [/^m\/d\/yy(?= |$)/, 'yyyy/m/d'],
  [/^\[\$-F800\].*/i, 'yyyy"年"m"月"d"日"'],
  [/^\[\$-F400\].*/i, 'h:mm:ss'],
]

/** What a number's format may hold; texts in quotes and single signs stay as they are. */
const PART_RE =
  /"[^"]*"|[\\_*].|\[(?:\$-|DBNum)[^\]]*\]|\[[^\]]*\]|上午\/下午|G\/通用格式|General|a{3,4}|[#0,]+(?:(?:\\.|"[^"]*")[#0]+)+,*|\.(?![0#?])|[\u0080-\uffff]+/gi
/** Texts are found too, and stay: the comma of "0\,0000" is only shown. */
const COMMA_RE = /(\\.|"[^"]*")|,/g
/** Negative numbers whose format brings its own sign. */
const SIGNED_RE = /;[^;]*[-(][^;\]]*G/i

const WEEKDAYS = '日一二三四五六'

/** Integers stand whole: a student's number would end in an exponent. */
const inGeneral = (value: CellObject['v']): string =>
  Number.isSafeInteger(value) ? String(value) : SSF.format('General', value)

/**
 * Digits around a text, such as the dot of "0\.0,", which is how amounts are shown in 万. The reader takes
 * the last commas for digits, whereas each stands for a thousand.
 */
function writeDigits(part: string, value: CellObject['v']): string {
  const digits = part.replace(COMMA_RE, '$1')
  if (digits === part) return part
  const thousands = /,*$/.exec(part)![0].length
  const amount = Math.abs(Number(value)) / 1000 ** thousands
  // What comes to nothing has the reader write the sign.
  return `""#,,,,,,"${SSF.format(digits, amount)}"`
}

/** A format as the reader knows it, which is as English programs write it. */
function toKnownPart(part: string, value: CellObject['v']): string {
  if (/^["\\_]/.test(part)) return part
  // Fills the cell, however wide it is.
  if (part.startsWith('*')) return ''
  if (/^\[(?:\$-|DBNum)/i.test(part)) return ''
  if (part.startsWith('[')) return part
  if (part === '上午/下午') return 'AM/PM'
  // The reader would lose a unit after it.
  if (/^G/i.test(part)) return `"${inGeneral(value)}"`
  if (/^a/i.test(part)) {
    const day = WEEKDAYS[(Math.floor(Number(value)) + 6) % 7]
    return `"${part.length > 3 ? '星期' : ''}${day}"`
  }
  if (/^[#0,]/.test(part)) return writeDigits(part, value)
  // Signs such as "¥", and the dots of a date, may stand there without quotes.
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

/** 1.005 is kept as a little less, and would be rounded down. */
const asWritten = (value: number) =>
  Number.isInteger(value) ? value : value * (1 + 4 * Number.EPSILON)

function toKnownFormat(format: string, value: CellObject['v']): string {
  const shown = SYSTEM_FORMATS.reduce((text, [written, own]) => text.replace(written, own), format)
  const known = SIGNED_RE.test(format) ? Math.abs(Number(value)) : value
  return shown.replace(PART_RE, (part) => toKnownPart(part, known))
}

function numberText(value: number, format: string): string {
  if (/^(?:General|@)$/i.test(format)) return inGeneral(value)
  const z = toKnownFormat(format, value)
  const text = utils.format_cell({ t: 'n', v: asWritten(value), z })
  // No day has this number.
  if (!text && SSF.is_date(z)) return inGeneral(value)
  const local = format.includes('上午/下午')
    ? text.replace('AM', '上午').replace('PM', '下午')
    : text
  const style = /\[DBNum([12])\]/i.exec(format)?.[1]
  return style ? inChinese(local, format, Number(style) as NumberStyle) : local
}

/** As the cell shows its value. Programs that don't calculate leave formulas without a result. */
export function cellText(cell?: CellObject): string {
  if (!cell) return ''
  if (cell.t === 'z') return cell.f ? `=${cell.f}` : ''
  const format = String(cell.z ?? 'General')
  if (cell.t === 'n') return numberText(Number(cell.v), format)
  // In a longer format, "@" says how a text is shown.
  const z = /.@|@./.test(format) ? toKnownFormat(format, '') : undefined
  return utils.format_cell({ t: cell.t, v: cell.v, z })
}
