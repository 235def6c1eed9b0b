import type { MarkdownPart } from '../parser/parseBlocks'

const SECTION_PARTS = 40
/** Margins don't fall into one across a seam, so it stands where the lower block's is the larger one. */
const BEFORE_SEAM_RE = /^(?!<h[1-6r]\b)/
const AFTER_SEAM_RE = /^<(?:h[1-6r]\b|p>[^<]|[uo]l\b|pre\b|blockquote\b)/

const isSame = (before: MarkdownPart[] | undefined, after: MarkdownPart[]) =>
  before?.length === after.length && after.every((part, index) => part.html === before[index]!.html)

/** Divides a growing text into sections; one that has stayed the same is the same array again. */
export function createSectionSplitter() {
  let sections: MarkdownPart[][] = []

  return (parts: MarkdownPart[]): MarkdownPart[][] => {
    const starts = parts.length > 0 ? [0] : []
    for (let index = SECTION_PARTS; index < parts.length; index++) {
      const isSeam =
        BEFORE_SEAM_RE.test(parts[index - 1]!.html) && AFTER_SEAM_RE.test(parts[index]!.html)
      if (!isSeam) continue
      starts.push(index)
      index += SECTION_PARTS - 1
    }
    sections = starts.map((start, index) => {
      const section = parts.slice(start, starts[index + 1])
      return isSame(sections[index], section) ? sections[index]! : section
    })
    return sections
  }
}
