/** The part of a title that is drawn highlighted, with what stands before and after it. */
export function splitTitle(title: string, accent: string): [string, string, string] {
  const start = accent ? title.indexOf(accent) : -1
  if (start < 0) return [title, '', '']
  return [title.slice(0, start), accent, title.slice(start + accent.length)]
}
