interface Section {
  pageSize?: { width?: string; height?: string }
  columns?: unknown
}

interface Block {
  /** Of the section that ends here. */
  sectionProps?: Section
  pageBreakBefore?: boolean
  children?: { children?: { break?: string }[] }[]
}

/** A document's text as the renderer has read it. */
interface Body {
  children: Block[]
  /** Of the last section. */
  props: Section
}

const hasBreak = ({ children = [] }: Block) =>
  children.some((run) => run.children?.some((part) => part.break === 'page'))

const haveSameSize = ({ pageSize: one }: Section, { pageSize: other }: Section) =>
  one?.width === other?.width && one?.height === other?.height

/** The section that each block belongs to. */
function sectionsOf({ children, props }: Body): Section[] {
  let section = props
  return children
    .toReversed()
    .map(({ sectionProps }) => (section = sectionProps ?? section))
    .reverse()
}

/**
 * A page has the footer of the section that begins it, also where another goes on below, as columns do. The
 * renderer takes that of the last one: so what goes on below is said to be of the first, but for its columns.
 */
export function keepFooters(body: Body): void {
  const { children: blocks } = body
  const sections = sectionsOf(body)
  let first: Section | undefined
  for (const [index, block] of blocks.entries()) {
    const own = sections[index]!
    if (!first || !haveSameSize(first, own)) first = own
    const next = blocks[index + 1]
    const endsPage = hasBreak(block) || next?.pageBreakBefore
    if (own !== first && (endsPage || own !== sections[index + 1])) {
      const section = { ...first, columns: own.columns }
      if (next || block.sectionProps) block.sectionProps = section
      else body.props = section
    }
    if (endsPage) first = undefined
  }
}
