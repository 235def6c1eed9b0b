interface Paragraph {
  props: { align?: string }
  inheritProps: { align?: string }
}

/** What may hold a text on a slide: a shape, a group of them, or a table. */
interface SlideNode {
  textBody?: { paragraphs?: Paragraph[] }
  nodes?: SlideNode[]
  tr?: { td: { paragraphs?: Paragraph[] }[] }[]
}

const KNOWN = ['l', 'ctr', 'r', 'dist']

const paragraphsOf = ({ textBody, nodes = [], tr = [] }: SlideNode): Paragraph[] => [
  ...(textBody?.paragraphs ?? []),
  ...nodes.flatMap(paragraphsOf),
  ...tr.flatMap(({ td }) => td.flatMap(({ paragraphs }) => paragraphs ?? [])),
]

/** The renderer centres every paragraph whose place it doesn't know, while most begin on the left. */
export function alignText(nodes: SlideNode[]): void {
  for (const { props, inheritProps } of nodes.flatMap(paragraphsOf))
    if (!KNOWN.includes(props.align ?? inheritProps.align ?? '')) props.align = 'l'
}
