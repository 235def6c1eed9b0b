import { buildPresentation, parseZip } from '@aiden0z/pptx-renderer'
import type { PresentationData } from '@aiden0z/pptx-renderer'
import { parseDrawing } from '../../../markdown/drawings/drawingIn'
import { isOverdrawn } from '../../../markdown/drawings/isOverdrawn'

/** They would hold up the window as soon as a slide shows them. */
function dropEndlessDrawings(media: Map<string, Uint8Array>): void {
  for (const [name, bytes] of media)
    if (/\.svg$/i.test(name) && isOverdrawn(parseDrawing(new TextDecoder().decode(bytes))))
      media.set(name, new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>'))
}

/** Writes those parts anew that hold a certain word. */
function mend(parts: Map<string, string>, word: string, change: (part: XMLDocument) => void): void {
  for (const [name, markup] of parts) {
    if (!markup.includes(word)) continue
    const part = new DOMParser().parseFromString(markup, 'application/xml')
    change(part)
    parts.set(name, new XMLSerializer().serializeToString(part))
  }
}

/** What was pasted on a Mac is a PDF, with a picture for programs that can't show it. */
function takePictures(slide: XMLDocument): void {
  for (const choice of slide.querySelectorAll('pic > AlternateContent'))
    choice.replaceWith(...(choice.querySelector('Fallback')?.children ?? []))
}

/** Categories of several levels, as some programs write them also for one, become lines of one name. */
function joinLevels(chart: XMLDocument): void {
  for (const categories of chart.querySelectorAll('multiLvlStrRef')) {
    const [own, ...outer] = categories.querySelectorAll('lvl')
    const names = new Map(
      Array.from(own?.children ?? [], (name) => [name.getAttribute('idx'), name]),
    )
    for (const name of outer.flatMap((level) => Array.from(level.children)))
      names.get(name.getAttribute('idx'))?.lastElementChild?.append(`\n${name.textContent}`)
    const create = (tag: string) => chart.createElementNS(categories.namespaceURI, tag)
    const single = create('strRef')
    single.appendChild(create('strCache')).append(...names.values())
    categories.replaceWith(single)
  }
}

export async function readDeck(bytes: Uint8Array<ArrayBuffer>): Promise<PresentationData> {
  const files = await parseZip(bytes.buffer)
  dropEndlessDrawings(files.media)
  for (const parts of [files.slides, files.slideLayouts, files.slideMasters])
    mend(parts, 'Requires="ma"', takePictures)
  mend(files.charts, 'multiLvlStrRef', joinLevels)
  return buildPresentation(files, { lazySlides: true })
}
