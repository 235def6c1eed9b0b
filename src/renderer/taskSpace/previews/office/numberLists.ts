interface List {
  type: string | null
  /** Unknown after a paragraph without a number: a list that names its start begins anew there. */
  start?: string
}

function numberParagraphs(text: Element): void {
  /** The last list at each level. */
  let lists: (List | undefined)[] = []
  for (const paragraph of text.querySelectorAll(':scope > p')) {
    if (!paragraph.textContent) continue
    const level = Number(paragraph.querySelector(':scope > pPr')?.getAttribute('lvl') ?? 0)
    const numbering = paragraph.querySelector(':scope > pPr > buAutoNum')
    lists = lists.slice(0, level + 1)
    const list = lists[level]
    const type = numbering?.getAttribute('type') ?? null
    const start = numbering?.getAttribute('startAt')
    if (!numbering) delete list?.start
    else if (list?.type === type && (!start || start === list.start))
      numbering.removeAttribute('startAt')
    else {
      lists[level] = { type, start: start ?? '1' }
      numbering.setAttribute('startAt', start ?? '1')
    }
  }
}

/**
 * The renderer begins a list at each paragraph that names a start, as scripts have all of them do, and
 * nowhere else. So the first paragraph of a list names it here, and no other.
 */
export function numberLists(slide: ParentNode): void {
  slide.querySelectorAll('txBody').forEach(numberParagraphs)
}
