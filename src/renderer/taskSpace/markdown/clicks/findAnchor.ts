/*
 * Finds the element that a link's anchor points to, going from exact to loose: the id as decoded,
 * as written and as a slug, then a heading with similar words, and last an id anywhere in the
 * document.
 */
import { decoded } from '../../../../shared/decoded'
import { toSlug } from '../parsing/slugify'

const HEADINGS = 'h1, h2, h3, h4, h5, h6'

const toWords = (text: string) =>
  text.replaceAll('-', ' ').replace(/\s+/g, ' ').trim().toLowerCase()
/**
 * Turns "2. setup" into "setup", so a heading is still found after its number has changed.
 */
const withoutNumber = (text: string) => text.replace(/^\d+\.?\s*/, '')

/**
 * Every string includes the empty one, so without the first two checks a heading without text
 * would fit any anchor.
 */
const isAlike = (one: string, other: string) =>
  one !== '' && other !== '' && (one.includes(other) || other.includes(one))

/** What an anchor means, also when it names a heading less than exactly. */
export function findAnchor(root: ParentNode, anchor: string): Element | null | undefined {
  const id = decoded(anchor)
  if (!id) return undefined
  const byId = (name: string) => root.querySelector(`#${CSS.escape(name)}`)
  const words = toWords(id)
  const isMeant = (heading: Element) => {
    const text = toWords(heading.textContent ?? '')
    return isAlike(text, words) || isAlike(withoutNumber(text), withoutNumber(words))
  }
  return (
    byId(id) ??
    byId(anchor) ??
    byId(toSlug(id.replaceAll('-', ' ')) || 'heading') ??
    [...root.querySelectorAll(HEADINGS)].find(isMeant) ??
    document.getElementById(id)
  )
}
