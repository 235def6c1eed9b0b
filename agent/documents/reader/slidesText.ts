import { slidesIn } from '../../../src/files/office/slidesIn'
import { withZipParts } from '../../../src/files/office/zipParts'

export const slidesText = (file: string): Promise<string> =>
  withZipParts(file, async (parts) => {
    const slides: string[] = []
    for await (const { paragraphs, notes } of slidesIn(parts)) {
      const lines = [`# Slide ${slides.length + 1}`, ...paragraphs, notes && `Notes: ${notes}`]
      slides.push(lines.filter(Boolean).join('\n'))
    }
    return slides.join('\n\n')
  })
