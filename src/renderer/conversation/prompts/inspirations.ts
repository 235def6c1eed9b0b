import type { InspirationItem } from '../chatTurn'

export const buildInspirationPrompt = (inspirations: InspirationItem[]): string =>
  inspirations
    .map(({ title, inspire_list }) => {
      const tips = inspire_list.map((tip) => `- ${tip}`).join('\n')
      return `<inspiration>${title}\n${tips}</inspiration>`
    })
    .join('\n\n')

function readInspiration(block: string): InspirationItem | undefined {
  const [title = '', ...lines] = block.split('\n').map((line) => line.trim())
  const tips = lines.filter((line) => line.startsWith('-')).map((line) => line.slice(1).trim())
  const inspire_list = tips.filter(Boolean)
  return title || inspire_list.length > 0 ? { title, inspire_list } : undefined
}

export function parseInspirationPrompt(text: string): {
  text: string
  inspirations: InspirationItem[]
} {
  const inspirations: InspirationItem[] = []
  const rest = (text || '').replace(
    /<inspiration>([\s\S]*?)<\/inspiration>/g,
    (_, block: string) => {
      const inspiration = readInspiration(block)
      if (inspiration) inspirations.push(inspiration)
      return ''
    },
  )
  return { text: rest.replace(/\n{3,}/g, '\n\n').trim(), inspirations }
}
