import type JSZip from 'jszip'
import { relationshipsOf, resolveTarget } from '../../../src/files/office/relationships'
import { eachElement } from '../../../src/shared/word/eachElement'

// All texts stay markup, which they become again.

const paragraphsIn = (markup: string): string[] =>
  markup
    .split('</a:p>')
    .map((part) => Array.from(part.matchAll(/<a:t>([^<]*)/g), ([, text]) => text).join(''))
    .filter(Boolean)

/** By their numbers, since empty ones are left out. */
function valuesIn(series: string, name: string): Map<string, string> {
  const part = series.split(`<c:${name}>`)[1]?.split(`</c:${name}>`)[0] ?? ''
  const points = part.matchAll(/<c:pt idx="(\d+)"[^<>]*>\s*<c:v>([^<]*)/g)
  return new Map(Array.from(points, ([, index, value]) => [index!, value!]))
}

function readSeries(series: string): string {
  const names = new Map([...valuesIn(series, 'cat'), ...valuesIn(series, 'xVal')])
  const values = [...valuesIn(series, 'val'), ...valuesIn(series, 'yVal')]
  const [title = ''] = valuesIn(series, 'tx').values()
  return `${title}: ${values.map(([index, value]) => `${names.get(index) ?? ''} ${value}`.trim()).join(', ')}`
}

function readChart(chart: string): string[] {
  const [heading = '', ...series] = chart.split('<c:ser>')
  return [...paragraphsIn(heading), ...series.map(readSeries)]
}

/** What the charts and diagrams of a document say, by the ids that its text names. */
async function readGraphics(document: JSZip): Promise<Map<string, string>> {
  const relations = await document.file('word/_rels/document.xml.rels')?.async('string')
  const texts = new Map<string, string>()
  for (const [id, target] of relationshipsOf(relations ?? '')) {
    const name = resolveTarget('word', target)
    const [, kind] = /^word\/(chart|diagram)s\/(?:chart|data)\d*\.xml$/.exec(name) ?? []
    const markup = kind && (await document.file(name)?.async('string'))
    if (markup)
      texts.set(id, (kind === 'chart' ? readChart(markup) : paragraphsIn(markup)).join('; '))
  }
  return texts
}

/** Returns how to write into a document's text what its charts and diagrams say, each in its place. */
export async function createGraphicWriter(document: JSZip): Promise<(markup: string) => string> {
  const texts = await readGraphics(document)
  return (markup) =>
    eachElement(markup, 'w:drawing', (drawing) => {
      const [, id = ''] = /<(?:c:chart|dgm:relIds)\s[^<>]*?r:(?:id|dm)="([^"]*)/.exec(drawing) ?? []
      const text = texts.get(id)
      return text && !drawing.includes('txbxContent') ? `<w:t>[${text}]</w:t>` : drawing
    })
}
