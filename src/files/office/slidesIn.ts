import { relationshipsOf, resolveTarget } from './relationships'
import type { ZipParts } from './zipParts'

export const SLIDES = 'ppt/slides'
const SLIDE = /^ppt\/slides\/slide(\d+)\.xml$/i

export interface Slide {
  xml: string
  /** What the slide names by an id. */
  targets: Map<string, string>
  /** The markup of what its speaker noted. */
  notes: string
}

async function notesOf(targets: Map<string, string>, parts: ZipParts): Promise<string> {
  const notes = [...targets.values()]
    .filter((target) => /notesSlide/i.test(target))
    .map((target) => resolveTarget(SLIDES, target))
    .find((part) => parts.sizeOf(part) > 0)
  return notes ? parts.readText(notes) : ''
}

const numberOf = (name: string) => Number(SLIDE.exec(name)![1])

/** As they are shown; their names keep the order in which they were made, and of slides that were deleted. */
async function slideNames(parts: ZipParts): Promise<string[]> {
  const held = parts.names.filter((name) => SLIDE.test(name))
  const presentation = await parts.readText('ppt/presentation.xml')
  const targets = relationshipsOf(await parts.readText('ppt/_rels/presentation.xml.rels'))
  const shown = [...presentation.matchAll(/<[\w:]*sldId\s[^>]*?\w+:id="([^"]*)"/g)]
    .map(([, id]) => resolveTarget('ppt', targets.get(id!) ?? ''))
    .filter((name) => held.includes(name))
  return shown.length > 0 ? shown : held.toSorted((a, b) => numberOf(a) - numberOf(b))
}

/** The slides of a presentation, each read when it is asked for. */
export async function* slidesIn(parts: ZipParts): AsyncGenerator<Slide> {
  for (const name of await slideNames(parts)) {
    const xml = await parts.readText(name)
    const relationships = `${SLIDES}/_rels/slide${numberOf(name)}.xml.rels`
    const targets = relationshipsOf(await parts.readText(relationships))
    yield { xml, targets, notes: await notesOf(targets, parts) }
  }
}
