import { buildPresentation, parseZip } from '@aiden0z/pptx-renderer'
import type { PresentationData } from '@aiden0z/pptx-renderer'
import { fetchPicture } from '../../../markdown/drawings/fetchPicture'
import { mendCharts } from './charts/mendCharts'
import { markShrinkingTexts } from './shrinkTexts'
import { writeSigns } from './writeSigns'

/** Slides show them from addresses that don't tell what they hold. */
async function paintDrawings(media: Map<string, Uint8Array>): Promise<void> {
  const drawings = Array.from(media).filter(([name]) => /\.svg$/i.test(name))
  await Promise.all(
    drawings.map(async ([name, drawing]) => {
      const picture = await fetchPicture(drawing as Uint8Array<ArrayBuffer>)
      media.set(name, new Uint8Array(await picture.arrayBuffer()))
    }),
  )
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

const canBeRead = (slide: string) =>
  !new DOMParser().parseFromString(slide, 'application/xml').querySelector('parsererror')

/** A damaged deck keeps a blank slide for each that it has lost, unless it has lost all. */
function fillGaps(slides: Map<string, string>, links: string): void {
  if (!Array.from(slides.values()).some(canBeRead)) return slides.clear()
  for (const [, file] of links.matchAll(/"[^"]*\b(slides\/[^"/]+\.xml)"/g))
    if (!slides.get(`ppt/${file}`)) slides.set(`ppt/${file}`, '<sld/>')
}

/** What a master says about texts without a placeholder counts less than the deck's own default. */
function ignoreOtherStyles({ masters }: PresentationData): void {
  for (const { textStyles } of masters.values()) delete textStyles.otherStyle
}

export async function readDeck(bytes: Uint8Array<ArrayBuffer>): Promise<PresentationData> {
  const files = await parseZip(bytes.buffer)
  await paintDrawings(files.media)
  fillGaps(files.slides, files.presentationRels)
  for (const parts of [files.slides, files.slideLayouts, files.slideMasters])
    mend(parts, 'Requires="ma"', takePictures)
  for (const parts of [files.slideLayouts, files.slideMasters])
    for (const [name, markup] of parts) parts.set(name, writeSigns(markup))
  mendCharts(files.charts)
  const deck = buildPresentation(files, { lazySlides: true })
  if (deck.defaultTextStyle) ignoreOtherStyles(deck)
  for (const { spTree } of [...deck.layouts.values(), ...deck.masters.values()])
    markShrinkingTexts(spTree.element)
  return deck
}
