/** How the renderer draws a text that is marked below. */
const SHRINKING = 'div[style*="overflow: visible clip"]'
const SMALLEST = 0.25
/** They break into lines, which the renderer wants to be told. On a slide, places have their layout's word. */
const SILENT = 'bodyPr:not([wrap], sld sp:has(ph) *)'
/** A few letters in a shape of a slide may shrink: their own font, if it is missing, was mostly narrower. */
const isLabel = (text: Element) =>
  Boolean(text.closest('sld')) && /^[ -\u10ff]{0,12}$/.test(text.parentElement!.textContent.trim())

/** The renderer would shrink a text until its longest paragraph fits one line. */
export function markShrinkingTexts(part: ParentNode | null | undefined): void {
  for (const text of part?.querySelectorAll(SILENT) ?? [])
    if (!isLabel(text)) text.setAttribute('wrap', 'square')
  for (const fixed of part?.querySelectorAll('bodyPr:not([vertOverflow]) > noAutofit') ?? [])
    fixed.parentElement!.setAttribute('vertOverflow', 'overflow')
  for (const shrinking of part?.querySelectorAll('bodyPr > normAutofit') ?? []) {
    shrinking.parentElement!.setAttribute('vertOverflow', 'clip')
    const { ownerDocument, namespaceURI } = shrinking
    shrinking.replaceWith(ownerDocument.createElementNS(namespaceURI, 'noAutofit'))
  }
}

function shrinkText(text: HTMLElement): void {
  const fits = (size: number) => {
    for (const paragraph of text.children as HTMLCollectionOf<HTMLElement>)
      paragraph.style.zoom = String(size)
    return text.scrollHeight <= text.clientHeight && text.scrollWidth <= text.clientWidth
  }
  // A place too small for any text is no measure: some scripts give no height.
  let size = fits(1) || !fits(SMALLEST) ? 1 : SMALLEST
  let tooLarge = 1
  while (tooLarge - size > 0.01) {
    const middle = (size + tooLarge) / 2
    if (fits(middle)) size = middle
    else tooLarge = middle
  }
  fits(size)
}

/** Draws them as large as their places allow. */
export function shrinkTexts(slide: HTMLElement): void {
  for (const text of slide.querySelectorAll<HTMLElement>(SHRINKING)) {
    const { justifyContent } = text.style
    // What stands out at the start wouldn't be measured.
    Object.assign(text.style, { justifyContent: 'flex-start', overflow: 'hidden' })
    shrinkText(text)
    Object.assign(text.style, { justifyContent, overflow: 'visible' })
  }
}
