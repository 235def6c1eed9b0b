import { expect, test } from 'vitest'
import { cellText } from './cellText'

const NOON = 46380.5869097222
const ID = 202612345678

test.each([
  ['General', ID, '202612345678'],
  ['General', 1.5, '1.5'],
  ['General', 1e16, '1E+16'],
  ['General;General', -5, '-5'],
  ['G/通用格式"人"', 30, '30人'],
  ['000000', 123, '000123'],
  ['¥#,##0.00', 12345.6, '¥12,345.60'],
  ['[$¥-804]#,##0.00', 12345.6, '¥12,345.60'],
  ['yyyy/m/d aaaa', NOON, '2026/12/24 星期四'],
  ['[$-804]"周"aaa', NOON, '周四'],
  ['上午/下午h"时"mm"分"', NOON, '下午2时05分'],
  ['[DBNum1][$-804]yyyy"年"m"月"d"日"', NOON, '二〇二六年十二月二十四日'],
  ['[DBNum2][$-804]General"元整"', 100_203_005, '壹亿零贰拾万叁仟零伍元整'],
  ['[DBNum2][$-804]G/通用格式', 120_000.5, '壹拾贰万.伍'],
  ['[DBNum1]0', 1024, '一〇二四'],
  ['aaaa', '停课', '停课'],
])('a cell in the format %s shows %s as %s', (z, v, text) => {
  expect(cellText({ t: typeof v === 'number' ? 'n' : 's', v, z })).toBe(text)
})
