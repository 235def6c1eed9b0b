/**
 * Agents write "** bold **", which Markdown shows with its asterisks. Whole spans are matched from
 * left to right, so that the words between two of them keep their blanks.
 */
export const normalizeStrongSpacing = (text: string): string =>
  text?.replace(/\*\*([^*\r\n]*)\*\*/g, (span, content: string) =>
    /^[ \t]/.test(content) ? `**${content.replace(/^[ \t]+|[ \t]+$/g, '')}**` : span,
  )
