interface Paragraph {
  props: { align?: string }
  inheritProps: { align?: string }
}

/** What may hold a text on a slide: a shape, a group of them, or a table. */
interface SlideNode {
  source?: Partial<Record<'p:txBody', { 'a:bodyPr'?: { attrs?: { anchorCtr?: string } } }>>
  textBody?: { paragraphs?: Paragraph[] }
  nodes?: SlideNode[]
  tr?: { td: { paragraphs?: Paragraph[] }[] }[]
}

const KNOWN = ['l', 'ctr', 'r', 'dist']

const paragraphsOf = ({ textBody, tr = [] }: SlideNode): Paragraph[] => [
  ...(textBody?.paragraphs ?? []),
  ...tr.flatMap(({ td }) => td.flatMap(({ paragraphs }) => paragraphs ?? [])),
]

/** Some programs centre the whole text in place of its paragraphs. */
const isCentred = ({ source }: SlideNode) =>
  source?.['p:txBody']?.['a:bodyPr']?.attrs?.anchorCtr === '1'

/** The renderer centres every paragraph whose place it doesn't know, while most begin on the left. */
export function alignText(nodes: SlideNode[]): void {
  for (const node of nodes) {
    for (const { props, inheritProps } of paragraphsOf(node))
      if (!KNOWN.includes(props.align ?? inheritProps.align ?? ''))
        props.align = isCentred(node) ? 'ctr' : 'l'
    alignText(node.nodes ?? [])
  }
}
