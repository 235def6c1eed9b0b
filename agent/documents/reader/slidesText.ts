import { resolveTarget } from '../../../src/files/office/relationships'
import { SLIDES, slidesIn } from '../../../src/files/office/slidesIn'
import { withZipParts } from '../../../src/files/office/zipParts'
import type { ZipParts } from '../../../src/files/office/zipParts'
import { eachElement } from '../../../src/shared/word/eachElement'
import { writeFormulas } from './writeFormulas'

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&' }
const decode = (text: string) =>
  text.replace(/&(lt|gt|quot|apos|amp);/g, (_entity, name) => ENTITIES[name]!)

/** What comes after a part of a text, such as a cell of a table. */
const ENDS: Record<string, string> = { p: '\n', br: '\n', tc: ' | ', tr: '\n' }
const TOKEN_RE = /<a:t(?:\s[^<>]*)?>([^<]*)|<(?:\/a:(p|tc|tr)>|a:(br)\b)/g

/** A line for each paragraph, and for each row of a table. */
function textOf(markup: string): string {
  const shown = eachElement(markup, 'mc:Fallback', () => '')
  const numbered = eachElement(shown, 'a:fld', (field) =>
    field.includes('type="slidenum"') ? '' : field,
  )
  const tokens = writeFormulas(numbered, 'a').matchAll(TOKEN_RE)
  return Array.from(tokens, ([, run, end, line]) => run ?? ENDS[end ?? line!])
    .join('')
    .replace(/\n+ \| /g, ' | ')
    .replace(/ \| \n/g, '\n')
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => decode(line.trim()))
    .join('\n')
}

const inside = (markup: string, name: string) =>
  markup.split(`<c:${name}>`)[1]?.split(`</c:${name}>`)[0] ?? ''

const POINT_RE = /(?:<c:pt idx="(\d+)"[^<>]*>\s*)?<c:v>([^<]*)/g

/** Names or values of a series, by their number; those of several levels in one. */
function pointsOf(markup: string): Map<string | undefined, string> {
  const points = new Map<string | undefined, string>()
  for (const [, index, value] of markup.matchAll(POINT_RE))
    points.set(index, [value, points.get(index)].filter(Boolean).join(' '))
  return points
}

function seriesText(series: string): string {
  const names = pointsOf(inside(series, 'cat') + inside(series, 'xVal'))
  const values = Array.from(
    pointsOf(inside(series, 'val') + inside(series, 'yVal')),
    ([index, value]) => `${names.get(index) ?? ''} ${value}`.trim(),
  )
  return decode(`${[...pointsOf(inside(series, 'tx')).values()].join()}: ${values.join(', ')}`)
}

function chartText(markup: string): string {
  const series: string[] = []
  const rest = eachElement(markup, 'c:ser', (one) => {
    series.push(seriesText(one))
    return ''
  })
  return [`Chart: ${textOf(rest).replaceAll('\n', ', ')}`.trim(), ...series].join('\n')
}

/** What a slide shows out of parts of their own. */
const READERS: [part: RegExp, read: (markup: string) => string][] = [
  [/\/charts\/chart\d*\.xml$/, chartText],
  [/\/diagrams\/data\d*\.xml$/, textOf],
]

async function partsText(targets: Iterable<string>, parts: ZipParts): Promise<string[]> {
  const texts: string[] = []
  for (const part of Array.from(targets, (target) => resolveTarget(SLIDES, target))) {
    const read = READERS.find(([name]) => name.test(part))?.[1]
    if (read) texts.push(read(await parts.readText(part)))
  }
  return texts
}

export const slidesText = (file: string): Promise<string> =>
  withZipParts(file, async (parts) => {
    const slides: string[] = []
    for await (const { xml, targets, notes } of slidesIn(parts)) {
      const shown = [textOf(xml), ...(await partsText(targets.values(), parts))]
      const noted = textOf(notes)
      const lines = [`# Slide ${slides.length + 1}`, ...shown, noted && `Notes: ${noted}`]
      slides.push(lines.filter(Boolean).join('\n'))
    }
    return slides.join('\n\n')
  })
