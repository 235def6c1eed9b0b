import type { MarkdownIt, Token } from 'markdown-it'

// Signs of Markdown that people also write for what they mean: "3~5 days", "10^5", "C++11", "60*90cm", "user:id:42".

/** What is set lower or higher, from sign to sign; "^[" begins a note. */
const SCRIPTS = {
  sub: { sign: '~', span: /(?<=[A-Za-z)])~[\dA-Za-z+-]{1,6}~(?!~)/y },
  sup: { sign: '^', span: /\^(?:[\dA-Za-z+-]{1,6}\^(?![\d^])|\[)/y },
}

/** Not those of "长*宽*高", "x**2", "*.png、*.jpg", "姓名*、电话*" and "**\/*.ts". */
const OPENING_STARS =
  /(?!\*+\/(?:[\s*]|$|[^\s*]*\/\*+[/.]))(?:(?<![\p{L}\p{N}])\*+(?!\.\w)|\*(?![\p{L}\p{N}](?![\p{L}\p{N}])|[*\d、，。；,.;])|\*{2,}(?![*、，。；,.;]|(?<=\w\*+)\d))/uy

/** Where a sign may begin and end a marked text; elsewhere it calculates, compares or belongs to a name. */
const MARKS: Record<string, { opens: RegExp; closes: RegExp }> = {
  '*': { opens: OPENING_STARS, closes: /(?!(?<=\/)\*+(?:\/|\.\w))(?:(?<!\w)\*|\*(?!\d))/y },
  // More of them are a gap to fill in.
  _: { opens: /_{1,2}(?!_)/y, closes: /_{1,2}(?!_|\.\w)/y },
  '+': { opens: /(?<![\w)\]])\++(?!\+|\w\b)/y, closes: /(?<!\b\w)\++(?![\w+])/y },
  '=': { opens: /(?<![\w)\]])=/y, closes: /=+(?![\w=])/y },
}

/** Agents write "**Price:**100", which Markdown shows with its asterisks. */
const LABEL_END = /(?<=[:.!?%"'”’])\*\*(?=\w)/y

const isAt = (pattern: RegExp, text: string, position: number) => {
  pattern.lastIndex = position
  return pattern.test(text)
}

function guardScripts({ inline }: MarkdownIt): void {
  for (const [rule, { sign, span }] of Object.entries(SCRIPTS))
    inline.ruler.before(rule, `lone ${sign}`, (state, silent) => {
      if (state.src[state.pos] !== sign || isAt(span, state.src, state.pos)) return false
      if (!silent) state.pending += sign
      state.pos++
      return true
    })
}

export function guardMarks({ inline }: MarkdownIt): void {
  inline.State = class extends inline.State {
    override scanDelims(start: number, canSplitWord: boolean) {
      const run = super.scanDelims(start, canSplitWord)
      const mark = MARKS[this.src[start]!]
      if (!mark) return run
      return {
        ...run,
        can_open: run.can_open && isAt(mark.opens, this.src, start),
        can_close:
          (run.can_close && isAt(mark.closes, this.src, start)) || isAt(LABEL_END, this.src, start),
      }
    }
  }
}

const touches = (edge: RegExp, neighbour?: Token) =>
  neighbour?.type === 'text' && edge.test(neighbour.content)

function guardEmoji({ renderer: { rules } }: MarkdownIt): void {
  rules.emoji = (tokens, index) => {
    const { markup, content } = tokens[index]!
    const isInWord = touches(/\w$/, tokens[index - 1]) || touches(/^\w/, tokens[index + 1])
    return isInWord ? `:${markup}:` : content
  }
}

/** Keeps such signs as they are; comes after the plug-ins that give them a meaning. */
export function keepOrdinarySigns(parser: MarkdownIt): void {
  guardScripts(parser)
  guardMarks(parser)
  guardEmoji(parser)
}
