const CLOSING = '</w:sectPr>'
const SECTION_RE = /<w:sectPr[\s>][^]*?<\/w:sectPr>/g

/**
 * Writes the properties of each section anew. What no closing mark follows is left out, so that broken
 * markup is read once, not over and over.
 */
export function eachSection(
  markup: string,
  write: (section: string, place: number) => string,
): string {
  const end = markup.lastIndexOf(CLOSING) + CLOSING.length
  return markup.slice(0, end).replace(SECTION_RE, write) + markup.slice(end)
}
