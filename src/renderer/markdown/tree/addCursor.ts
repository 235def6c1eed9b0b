const NESTING = 'ul, ol, li, blockquote'
const TEXT = 'p, li, h1, h2, h3, h4, h5, h6'

/** Shows where the next words will appear; a table or a code window shows by itself that it grows. */
export function addCursor(tree: Element): void {
  // A run of a long paragraph stands in nothing but that.
  let place = tree.matches(TEXT) ? tree : tree.lastElementChild
  while (place?.matches(NESTING) && place.lastElementChild?.matches(`${NESTING}, p`))
    place = place.lastElementChild
  if (!place?.matches(TEXT)) return
  const cursor = tree.ownerDocument.createElement('span')
  cursor.className = 'streaming-cursor'
  place.append(cursor)
}
