const CODE_SPAN_RE = /(?<!`)(`+)(?!`)[^`\n]+\1(?!`)/g
const MARK = '\uE0F3'

/** Changes a text everywhere but in its code spans, for each of which it holds one character meanwhile. */
export function outsideCodeSpans(text: string, change: (text: string) => string): string {
  if (!text.includes('`')) return change(text)
  const spans: string[] = []
  const marked = text.replaceAll(MARK, '').replace(CODE_SPAN_RE, (span) => {
    spans.push(span)
    return MARK
  })
  return change(marked).replaceAll(MARK, () => spans.shift() ?? '')
}
