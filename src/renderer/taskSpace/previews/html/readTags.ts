import { createFinder } from '../../createFinder'

export interface HtmlTag {
  kind: 'open' | 'close' | 'selfClosing'
  /** In lower case. */
  name: string
  /** What a script holds. */
  script?: string
}

const NAME_RE = /(\/?)([a-z][a-z\d]*)(?![\w])/iy

/** The same length as before, so that places in both texts agree. */
const lowerCase = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase())

/**
 * The tags of a page from its start to its end, without what stands in scripts, styles and comments.
 * Reads the text once, also when nothing in it is ever closed.
 */
export function* readTags(html: string): Generator<HtmlTag> {
  const lower = lowerCase(html)
  const findTag = createFinder(html, '<')
  const findEnd = createFinder(html, '>')
  const findComment = createFinder(html, '-->')
  const findClosing = {
    script: createFinder(lower, '</script'),
    style: createFinder(lower, '</style'),
  }
  for (let at = findTag(0); at >= 0; at = findTag(at)) {
    const commentEnd = html.startsWith('<!--', at) ? findComment(at + 4) : -1
    if (commentEnd >= 0) {
      at = commentEnd + 3
      continue
    }
    NAME_RE.lastIndex = at + 1
    const match = NAME_RE.exec(lower)
    const end = findEnd(at)
    if (end < 0) return
    if (!match) {
      at++
      continue
    }
    const [text, slash, name = ''] = match
    const isSelfClosing = html[end - 1] === '/'
    const isClosed = slash === '/' && html.slice(at + 1 + text.length, end).trim() === ''
    at = end + 1
    if (slash) {
      if (isClosed) yield { kind: 'close', name }
      continue
    }
    if (name !== 'script' && name !== 'style') {
      yield { kind: isSelfClosing ? 'selfClosing' : 'open', name }
      continue
    }
    const closing = findClosing[name](at)
    if (closing < 0) continue
    yield { kind: 'open', name, script: html.slice(at, closing) }
    at = Math.max(at, findEnd(closing) + 1)
  }
}
