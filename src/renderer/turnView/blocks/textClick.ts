import { decoded } from '../../../shared/decoded'
import { extractSuggestText, isSuggestHref } from '../../markdown/suggestLinks'

/** What a click in an agent's text asks for. */
export type TextClick =
  | { kind: 'suggest'; text: string }
  | { kind: 'path'; path: string }
  | { kind: 'address'; url: string }
  /** Another place of the same text. */
  | { kind: 'anchor'; id: string }

const WORKSPACE_FILE_EXT_RE = new RegExp(
  `\\.(${[
    'md|markdown|txt|htm|html|pdf|doc|docx|xls|xlsx|ppt|pptx|csv|json|yml|yaml|xml|log|zip|ipynb',
    'drawio|excalidraw|png|jpg|jpeg|gif|webp|svg|bmp|mp4|webm|mp3|wav|ogg',
    'py|js|ts|jsx|tsx|vue|css|scss|less|go|rs|java|c|cpp|sh|sql',
  ].join('|')})$`,
  'i',
)
const PATH_IN_CODE_RE = /^(?:\/workspace\/|[\w-]+\.\w+$)/

const isWorkspaceFile = (href: string) =>
  !/^(?:https?:\/\/|mailto:)/i.test(href) && WORKSPACE_FILE_EXT_RE.test(href.split('?')[0]!)

function readLink(link: Element): TextClick | undefined {
  const href = link.getAttribute('href') ?? ''
  if (isSuggestHref(href)) return { kind: 'suggest', text: extractSuggestText(link.textContent) }
  if (href.startsWith('#')) return { kind: 'anchor', id: href.slice(1) }
  // The parser writes addresses with escapes; a file is called as the agent called it.
  if (isWorkspaceFile(href)) return { kind: 'path', path: decoded(href, decodeURI) }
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
