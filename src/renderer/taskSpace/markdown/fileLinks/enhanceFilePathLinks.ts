/*
 * Makes pending links of the files that rendered Markdown names, in three passes: links that
 * already exist, inline code, then prose. The first two leave their results inside link elements,
 * which the prose pass skips, so a path isn't wrapped twice. Each link keeps the path as written
 * beside a trimmed one, for the later check against the disk.
 */
import { element } from '../../../ui/element'
import {
  findDirPathMatches,
  findFilePathMatches,
  hasFileExt,
  looksLikeFilePath,
} from './filePathMatches'
import type { PathMatch } from './filePathMatches'

const CODE_BLOCKS = '.chat-msg__code-block, pre'
const NO_PROSE = `${CODE_BLOCKS}, a, script, style`
const PENDING = 'chat-md__file-link chat-md__file-link--pending'
/** Quotes and the like round a path in inline code. */
const TOLERANCE = 2

function createLink({ match }: PathMatch, kind: string, ...content: (Node | string)[]) {
  const attributes = {
    href: '#',
    title: `点击打开 ${match.split(/[/\\]/).pop()}`,
    'data-file-path': match.trim(),
    'data-original-file-path': match,
  }
  return element('a', `${PENDING} chat-md__file-link--${kind}`, attributes, ...content)
}

function markLinks(root: Element): void {
  for (const link of root.querySelectorAll<HTMLElement>('a[href]:not([data-file-path])')) {
    const address = link.getAttribute('href')!
    if (link.closest(CODE_BLOCKS) || /^(?:#|https?:\/\/|$)/i.test(address) || !hasFileExt(address))
      continue
    link.dataset.filePath = address.trim()
    link.dataset.originalFilePath = address
    link.classList.add(...PENDING.split(' '))
    link.removeAttribute('target')
    link.removeAttribute('rel')
  }
}

/** The one path that a piece of inline code consists of. */
function findWholePath(text: string): PathMatch | undefined {
  // For "a.md" with its quotes the match runs from 1 to 5 in a text of 6, so it fills it. In run
  // a.md it starts at 4 and doesn't.
  const fills = ({ start, end }: PathMatch) => start <= TOLERANCE && text.length - end <= TOLERANCE
  // Folder matches come second to catch files with an unlisted ending: /home/u/x.foo is refused by
  // the first search and found by this one.
  for (const found of [findFilePathMatches(text), findDirPathMatches(text)]) {
    const [only] = found
    if (only && found.length === 1 && fills(only) && looksLikeFilePath(only.match)) return only
  }
  return undefined
}

function markInlineCode(root: Element): void {
  for (const code of root.querySelectorAll<HTMLElement>('.chat-md__inline-code')) {
    if (code.dataset.filePath || code.dataset.dirPath || code.closest(CODE_BLOCKS)) continue
    const path = findWholePath((code.textContent ?? '').trim())
    if (!path || !code.parentElement) continue
    const link = createLink(path, 'code')
    // The link takes the place of the code before the code moves into it. The other way round the
    // code would have left its place, and the link would have to go inside itself.
    code.replaceWith(link)
    link.append(code)
    // Just a mark, not a path. It stays on the code even after the link has become plain text, so
    // a later run doesn't wrap it again.
    code.dataset.filePath = '1'
  }
}

function markProse(root: Element): void {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  // All text nodes are gathered before any is replaced, since changes during the walk would lead
  // the walker astray.
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  for (const node of texts) {
    if (node.parentElement?.closest(NO_PROSE)) continue
    const text = node.data
    const parts: (Node | string)[] = []
    let position = 0
    for (const match of findFilePathMatches(text)) {
      // A match that begins before this position would repeat text that is already placed.
      if (match.start < position) continue
      parts.push(text.slice(position, match.start), createLink(match, 'inline', match.match))
      position = match.end
    }
    // From "see a.md, ok" come "see ", the link and ", ok". A node without matches stays
    // untouched.
    if (parts.length > 0) node.replaceWith(...parts, text.slice(position))
  }
}

/** Turns the files that a text names into links, which stay plain until their files are found. */
export function enhanceFilePathLinks(root?: Element | null): void {
  if (!root) return
  markLinks(root)
  markInlineCode(root)
  markProse(root)
}
