import JSZip from 'jszip'

const RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const ROOT = 'http://package/ppt/'

async function readPart(deck: JSZip, name: string): Promise<Document | undefined> {
  const markup = await deck.file(name)?.async('string')
  return markup === undefined ? undefined : new DOMParser().parseFromString(markup, 'text/xml')
}

/** The parts of a deck that are its slides, in the order in which they are shown; their names tell another. */
export async function readSlideOrder(bytes: ArrayBuffer): Promise<string[]> {
  const deck = await JSZip.loadAsync(bytes)
  const presentation = await readPart(deck, 'ppt/presentation.xml')
  const links = await readPart(deck, 'ppt/_rels/presentation.xml.rels')
  const targets = new Map(
    Array.from(links?.getElementsByTagNameNS('*', 'Relationship') ?? [], (link) => [
      link.getAttribute('Id'),
      new URL(link.getAttribute('Target') ?? '', ROOT).pathname.slice(1),
    ]),
  )
  const slides = Array.from(presentation?.getElementsByTagNameNS('*', 'sldId') ?? [])
  return slides.flatMap((slide) => targets.get(slide.getAttributeNS(RELATIONSHIPS, 'id')) ?? [])
}
