import type { ParsedBlock } from './parseBlocks'

/** Further text may still change this many blocks: a definition follows its term. */
const OPEN_BLOCKS = 2

/**
 * Reads a growing text: what is finished is kept, only the rest is parsed again. Once the text is
 * complete, it is read as a whole, which settles footnotes and whatever else reaches across blocks.
 */
export function createBlockReader(parse: (source: string) => ParsedBlock[]) {
  let done = ''
  let finished: string[] = []

  return (source: string, isGrowing: boolean): string[] => {
    if (!isGrowing || !source.startsWith(done)) {
      done = ''
      finished = []
    }
    const blocks = parse(source.slice(done.length))
    const open = isGrowing
      ? blocks.findLastIndex(
          ({ start }, index) => start !== undefined && index <= blocks.length - OPEN_BLOCKS,
        )
      : 0
    if (open > 0) {
      finished = finished.concat(blocks.slice(0, open).map(({ html }) => html))
      done = source.slice(0, done.length + blocks[open]!.start!)
    }
    return finished.concat(blocks.slice(Math.max(0, open)).map(({ html }) => html))
  }
}
