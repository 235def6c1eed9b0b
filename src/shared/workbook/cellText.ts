import { utils } from '@e965/xlsx'
import type { CellObject } from '@e965/xlsx'

const FORMAT_PART_RE = /"[^"]*"|\[[^\]]*\]|\\.|([\u0080-\uffff]+)/g

/** Signs such as "¥" may stand in a number's format as they are, but the reader wants quotes round them. */
const quoteSigns = (format: string) =>
  format.replace(FORMAT_PART_RE, (part, signs?: string) => (signs ? `"${signs}"` : part))

/** As the cell shows its value. Programs that don't calculate leave formulas without a result. */
export function cellText(cell?: CellObject): string {
  if (!cell) return ''
  if (cell.t === 'z') return cell.f ? `=${cell.f}` : ''
  return utils.format_cell({ ...cell, z: cell.z && quoteSigns(String(cell.z)) })
}
