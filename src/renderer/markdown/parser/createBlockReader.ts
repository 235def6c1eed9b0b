import type { ParsedBlock } from './parseBlocks'

/** Further text may still change this many blocks: a definition follows its term. */
const OPEN_BLOCKS = 2
/** Notes, addresses and abbreviations, which a text may name before and long after they are defined. */
const DEFINITION_RE = /^ {0,3}\*?\[[^\]\n]+\]:|\^\[/m

/**
 * Reads a growing text: what is finished is kept, only the rest is parsed again. What reaches across
 * blocks is settled once the text is complete.
 */
export function createBlockReader(parse: (source: string) => ParsedBlock[]) {
  let done = ''
  let finished: ParsedBlock[] = []

  function findOpenBlock(blocks: ParsedBlock[]): ParsedBlock | undefined {
    const settled = blocks.slice(0, Math.max(0, blocks.length - OPEN_BLOCKS + 1))
    return settled.findLast(({ start }) => start)
  }

  return (source: string, isGrowing: boolean): ParsedBlock[] => {
    if (!source.startsWith(done) || (!isGrowing && DEFINITION_RE.test(source))) {
      done = ''
      finished = []
    }
    const blocks = parse(source.slice(done.length))
    const result = finished.concat(blocks)
    const open = isGrowing && findOpenBlock(blocks)
    if (open) {
      finished = result.slice(0, finished.length + blocks.indexOf(open))
      done = source.slice(0, done.length + open.start!)
    }
    return result
  }
}
