import { SSF } from '@e965/xlsx'

const MONTH = 'yyyy"年"m"月"'
const DAY = 'm"月"d"日"'
const TIME = 'h"时"mm"分"'
const SECONDS = `${TIME}ss"秒"`

/** Signs and figures stand at the two edges of a cell. */
const account = (sign: string, figures: string, nothing: string) =>
  `_ ${sign}* ${figures}_ ;_ ${sign}* -${figures}_ ;_ ${sign}* ${nothing}_ ;_ @_ `

/** Formats that a workbook names by number alone, as Chinese office programs know them. */
const FORMATS: Record<number, string> = {
  5: '¥#,##0;¥-#,##0',
  6: '¥#,##0;¥-#,##0',
  7: '¥#,##0.00;¥-#,##0.00',
  8: '¥#,##0.00;¥-#,##0.00',
  27: MONTH,
  28: DAY,
  29: DAY,
  30: 'm-d-yy',
  31: `yyyy"年"${DAY}`,
  32: TIME,
  33: SECONDS,
  34: `上午/下午${TIME}`,
  35: `上午/下午${SECONDS}`,
  36: MONTH,
  41: account('', '#,##0', '"-"'),
  42: account('¥', '#,##0', '"-"'),
  43: account('', '#,##0.00', '"-"??'),
  44: account('¥', '#,##0.00', '"-"??'),
  50: MONTH,
  51: DAY,
  52: MONTH,
  53: DAY,
  54: DAY,
  55: `上午/下午${TIME}`,
  56: `上午/下午${SECONDS}`,
  57: MONTH,
  58: DAY,
}
/** What the reader itself takes 56 for. */
const READERS_OWN = /^"上午\/下午 "/

type Table = Record<number, string | undefined>
const { get_table: readersTable } = SSF as unknown as { get_table(): Table }

/** Adds them to what the workbook that is being read says itself, once. */
export function addLocalFormats(): void {
  const table = readersTable()
  if (table[27]) return
  for (const [id, format] of Object.entries(FORMATS)) {
    const known = table[Number(id)]
    if (!known || READERS_OWN.test(known)) table[Number(id)] = format
  }
}
