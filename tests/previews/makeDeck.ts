import JSZip from 'jszip'
import { makePptx } from '../../agent/practice/samples/office/makePptx'

export const SLIDE = 'ppt/slides/slide1.xml'

/** A deck of one slide for each text, with some of its parts written anew or added. */
export async function makeDeck(
  texts: string[],
  parts: Record<string, (markup: string) => string | Buffer>,
): Promise<Buffer> {
  const deck = await JSZip.loadAsync(await makePptx(texts))
  for (const [name, write] of Object.entries(parts))
    deck.file(name, write((await deck.file(name)?.async('string')) ?? ''))
  return deck.generateAsync({ type: 'nodebuffer' })
}

/** Adds something to a slide. */
export const add = (content: string) => (markup: string) =>
  markup.replace('</p:spTree>', () => `${content}</p:spTree>`)
