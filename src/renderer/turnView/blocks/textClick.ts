/*
 * Turns the element that was clicked in a rendered text into one request: a follow-up, a file, an
 * address or a place in the text. An enclosing link decides if there is one; otherwise code that
 * looks like a path does. Undefined means that the click asks for nothing.
 */
import { pathOfLink } from '../../../shared/artifactPaths'
import { extractSuggestText, isSuggestHref } from '../../markdown/suggestLinks'

/** What a click in an agent's text asks for. */
export type TextClick =
  | { kind: 'suggest'; text: string }
  | { kind: 'path'; path: string }
  | { kind: 'address'; url: string }
  /** Another place of the same text. */
  | { kind: 'anchor'; id: string }

/**
 * Takes whatever begins with /workspace/, spaces included, or a bare name such as index.html;
 * 'open index.html' fails at the space.
 */
const PATH_IN_CODE_RE = /^(?:\/workspace\/|[\w-]+\.\w+$)/

function readLink(link: Element): TextClick | undefined {
  const href = link.getAttribute('href') ?? ''
  if (isSuggestHref(href)) return { kind: 'suggest', text: extractSuggestText(link.textContent) }
  // Has to come before the address check, since '#note' would also parse against the page's own
  // address.
  if (href.startsWith('#')) return { kind: 'anchor', id: href.slice(1) }
  const path = pathOfLink(href)
  if (path) return { kind: 'path', path }
  // An empty href would resolve to the page itself, so it is left out.
  if (href && URL.canParse(href, location.href))
    return { kind: 'address', url: new URL(href, location.href).href }
}

export function readTextClick(target: Element): TextClick | undefined {
  const link = target.closest('a')
  if (link) return readLink(link)
  const text = target.closest('pre code, code.sdx-clickable-path')?.textContent ?? ''
  if (target.matches('code.sdx-clickable-path') || PATH_IN_CODE_RE.test(text))
    return { kind: 'path', path: text.trim() }
}
