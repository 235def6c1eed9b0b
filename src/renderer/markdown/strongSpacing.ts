/** What stands between two powers, as in "2 ** 3 ** 2". */
const EXPONENT = String.raw`(?<=(?:\d|\)|\b[a-z])[ \t]*)\*\*[ \t]*(?:[\d.]+|[a-z]|\([^*()]*\))[ \t]*\*\*`
const STRONG_RE = new RegExp(`${EXPONENT}|\\*\\*([^*\\r\\n]*)\\*\\*`, 'gi')

/**
 * Agents write "** bold **", which Markdown shows with its asterisks. Whole spans are matched from
 * left to right, so that the words between two of them keep their blanks.
 */
export const normalizeStrongSpacing = (text: string): string =>
  text?.replace(STRONG_RE, (span, content = '') =>
    /^[ \t]/.test(content) ? `**${content.replace(/^[ \t]+|[ \t]+$/g, '')}**` : span,
  )
