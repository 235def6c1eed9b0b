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

interface Step {
  tag?: HtmlTag
  /** From where to read on. */
  next: number
}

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

  /** Nothing in it is a tag until its own closing one. */
  function readRaw(name: 'script' | 'style', start: number): Step {
    const closing = findClosing[name](start)
    if (closing < 0) return { next: start }
    const tag: HtmlTag = { kind: 'open', name, script: html.slice(start, closing) }
    return { tag, next: Math.max(start, findEnd(closing) + 1) }
  }

  /** Undefined when the text ends within it. */
  function readTag(start: number): Step | undefined {
    const commentEnd = html.startsWith('<!--', start) ? findComment(start + 4) : -1
    if (commentEnd >= 0) return { next: commentEnd + 3 }
    const end = findEnd(start)
    if (end < 0) return undefined
    NAME_RE.lastIndex = start + 1
    const match = NAME_RE.exec(lower)
    if (!match) return { next: start + 1 }
    const [text, slash, name = ''] = match
    const next = end + 1
    if (slash) {
      const isClosed = html.slice(start + 1 + text.length, end).trim() === ''
      return isClosed ? { tag: { kind: 'close', name }, next } : { next }
    }
    if (name === 'script' || name === 'style') return readRaw(name, next)
    return { tag: { kind: html[end - 1] === '/' ? 'selfClosing' : 'open', name }, next }
  }

  for (let at = findTag(0); at >= 0;) {
    const step = readTag(at)
    if (!step) return
    if (step.tag) yield step.tag
    at = findTag(step.next)
  }
}
