import { parseScripts } from './formulas'
import { keepFooters } from './keepFooters'
import { markRows } from './markRows'
import { createPageNumbers } from './pageNumbers'
import { prepareDocx } from './prepareDocx'
import { raiseGuides } from './raiseGuides'
import { scrubOffice } from './scrubOffice'
import { spreadUsualStyle } from './spreadUsualStyle'

const OPTIONS = {
  inWrapper: true,
  useBase64URL: true,
  ignoreLastRenderedPageBreak: false,
  // HTML inside a document would get a frame of the page's own origin.
  renderAltChunks: false,
}

/**
 * Draws a document with its pages, fonts and colours: first an element with its styles and its first pages,
 * then, as they are asked for, further pages that belong beside those.
 */
export async function* drawPages(
  bytes: Uint8Array<ArrayBuffer>,
  closed: AbortSignal,
): AsyncGenerator<HTMLElement[], void> {
  const { parseAsync, renderDocument } = await import('docx-preview')
  const { first, rest, graphics } = await prepareDocx(bytes, closed)
  const word = await parseAsync(first, OPTIONS)
  spreadUsualStyle(word.stylesPart?.styles)
  const numberPages = createPageNumbers()

  async function draw(options: object): Promise<HTMLElement> {
    keepFooters(word.documentPart.body)
    const mount = document.createElement('div')
    mount.append(...(await renderDocument(word, options)))
    const pages = mount.querySelectorAll('section')
    if (pages.length === 0) throw new Error('The document has no page')
    numberPages(pages)
    raiseGuides(mount)
    markRows(mount)
    parseScripts(mount)
    scrubOffice(mount)
    graphics.place(mount)
    return mount
  }

  yield [await draw(OPTIONS)]
  await graphics.draw()
  for (const markup of rest) {
    const part = new DOMParser().parseFromString(markup, 'application/xml')
    word.documentPart.parseXml(part.documentElement)
    const drawn = await draw({ ...OPTIONS, ignoreFonts: true })
    yield Array.from(drawn.querySelectorAll<HTMLElement>('.docx-wrapper > section'))
    await graphics.draw()
  }
}
