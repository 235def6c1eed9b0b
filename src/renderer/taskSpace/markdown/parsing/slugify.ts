/** The form in which headings and the links to them are compared. */
export const toSlug = (text: string): string =>
  text
    .toLowerCase()
    .trim()
    .replace(/<[^>]*>/g, '')
    .replace(/[^\p{L}\p{N}\s-]/gu, '')
    .replace(/[\s-]+/g, '-')
    .replace(/^-|-$/g, '')

/** Names the headings of one text, each differently. */
export function createSlugger() {
  const counts = new Map<string, number>()
  return function slugify(text: string): string {
    const slug = toSlug(text) || 'heading'
    const count = counts.get(slug) ?? 0
    counts.set(slug, count + 1)
    return count > 0 ? `${slug}-${count}` : slug
  }
}
