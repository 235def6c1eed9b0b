/*
 * Writes inspirations into a prompt as tagged blocks and reads them back. Both directions share
 * one form, a title line and then tips that begin with "-", so they must change together.
 */
import type { InspirationItem } from '../chatTurn'

/** Later lines of a tip stand below its words, so that none begins the next one. */
const toLines = (tip: string) => `- ${tip.replaceAll('\n', '\n  ')}`

export const buildInspirationPrompt = (inspirations: InspirationItem[]): string =>
  inspirations
    .map(({ title, inspire_list }) => {
      const tips = inspire_list.map(toLines).join('\n')
      return `<inspiration>${title}\n${tips}</inspiration>`
    })
    .join('\n\n')

function readInspiration(block: string): InspirationItem | undefined {
  // Splits only where "-" opens a line: an indented "  - of trees" stays in its tip and loses its
  // two spaces here.
  const [title = '', ...tips] = block
    .split(/\n(?=-)/)
    .map((lines) => lines.replace(/^-/, '').replaceAll('\n  ', '\n').trim())
  const inspire_list = tips.filter(Boolean)
  return title || inspire_list.length > 0 ? { title, inspire_list } : undefined
}

export function parseInspirationPrompt(text: string): {
  text: string
  inspirations: InspirationItem[]
} {
  const inspirations: InspirationItem[] = []
  // White space before a block goes with it, while that after it stays, so the text around keeps
  // one gap.
  const rest = (text || '').replace(
    /\s*<inspiration>([\s\S]*?)<\/inspiration>/g,
    (_, block: string) => {
      const inspiration = readInspiration(block)
      if (inspiration) inspirations.push(inspiration)
      return ''
    },
  )
  return { text: rest.trim(), inspirations }
}
