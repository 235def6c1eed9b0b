import { toWords } from '../../../../shared/workbook/chineseNumber'

/** Numbers that the renderer doesn't know. */
const CHINESE: Record<string, ((number: number) => string) | undefined> = {
  circleNumDbPlain: (number) => '①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳'[number - 1] ?? `${number}.`,
  ea1JpnChsDbPeriod: (number) => `${toWords(String(number), 1)}.`,
}

interface List {
  type: string
  /** Unknown after a paragraph without a number: a list that names its start begins anew there. */
  start?: string
  last: number
}

function writeNumber(numbering: Element, { type, last }: List): void {
  const sign = CHINESE[type]?.(last)
  if (!sign) return numbering.setAttribute('startAt', String(last))
  const bullet = numbering.ownerDocument.createElementNS(numbering.namespaceURI, 'buChar')
  bullet.setAttribute('char', sign)
  numbering.replaceWith(bullet)
}

function numberParagraphs(text: Element): void {
  /** The last list at each level. */
  let lists: (List | undefined)[] = []
  for (const paragraph of text.querySelectorAll(':scope > p')) {
    if (!paragraph.textContent) continue
    const level = Number(paragraph.querySelector(':scope > pPr')?.getAttribute('lvl') ?? 0)
    const numbering = paragraph.querySelector(':scope > pPr > buAutoNum')
    lists = lists.slice(0, level + 1)
    let list = lists[level]
    if (numbering) {
      const type = numbering.getAttribute('type') ?? ''
      const start = numbering.getAttribute('startAt')
      if (list?.type === type && (!start || start === list.start)) list.last++
      else list = lists[level] = { type, start: start ?? '1', last: parseInt(start ?? '') || 1 }
      writeNumber(numbering, list)
    } else delete list?.start
  }
}

/**
 * Writes at each paragraph of a list which number it has. The renderer begins anew wherever a start is
 * named, as scripts do for all paragraphs, and nowhere else.
 */
export function numberLists(slide: ParentNode): void {
  slide.querySelectorAll('txBody').forEach(numberParagraphs)
}
