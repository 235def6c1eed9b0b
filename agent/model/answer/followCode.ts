/** Where blocks of code begin and end, lines, and the signs around code within a line. */
const MARKS = /\n(?:[ \t>]|[-*+] |\d{1,9}[.)] )*(`{3,}(?=[^`\n]*$)|~{3,})|\n|`+/gm

/** Reads a text that comes in pieces, and knows whether it stops within code. */
export function followCode() {
  /** Looked at only when somebody asks. */
  let unread = '\n'
  let fence = ''
  let quote = ''
  return {
    read: (piece: string) => void (unread += piece),
    isInCode(): boolean {
      for (const [mark, block] of unread.matchAll(MARKS))
        if (fence) fence = block?.startsWith(fence) ? '' : fence
        else if (block) fence = block
        else if (mark.startsWith('\n')) quote = ''
        else quote = mark === quote ? '' : quote || mark
      unread = ''
      return Boolean(fence || quote)
    },
  }
}
