/*
 * Decides which attributes a tag may keep and writes the kept ones in double quotes. The tests run
 * in a fixed order: event handlers are dropped, addresses are judged by their scheme, styles by
 * pattern, and what is left is looked up in the list of its tag. An empty string tells the caller
 * to leave the attribute out.
 */
import { unescapeHtml } from '../../../classic/text/html'

const words = (text: string) => text.split(' ')

export const MD_ALLOWED_TAGS = words(
  'p br strong b em i u s del ins code pre blockquote ul ol li h1 h2 h3 h4 h5 h6 a img table thead ' +
    'tbody tfoot tr th td caption hr div span sup sub kbd mark small details summary figure ' +
    'figcaption dl dt dd abbr time q cite audio video source button input',
)

const CELL_ATTRS = words('colspan rowspan align')

const MD_TAG_ATTRS: Record<string, string[]> = {
  a: ['title'],
  img: words('alt title width height'),
  audio: words('controls preload loop'),
  video: words('controls preload width height'),
  source: words('type media'),
  input: words('checked disabled'),
  td: CELL_ATTRS,
  th: CELL_ATTRS,
  ol: words('start type'),
  table: words('border cellpadding cellspacing'),
  button: words('type title'),
}

/**
 * Judged by value on whatever tag carries them, which is why the lists above don't name them.
 */
const MD_URL_ATTRS = new Set(['href', 'src', 'poster', 'srcset'])
const MD_SAFE_URL_RE =
  /^(?:https?:|mailto:|file:|app:|blob:|sandbox-file:|task-file:|data:image\/)/i
const SCHEME_RE = /^[a-z][a-z\d+.-]*:/i
const UNSAFE_STYLE_RE = /url\s*\(|expression\s*\(|@import|javascript:|behavior\s*:/i
// eslint-disable-next-line no-control-regex
const CONTROL_RE = /[\u0000-\u001f\u007f]/g

/** Browsers read past control characters and references, so the address is judged as they see it. */
function isSafeUrlValue(value: string): boolean {
  const address = unescapeHtml(value).replace(CONTROL_RE, '').trim()
  // An address without a scheme, such as "img/b.png" or "#x", is relative and passes.
  // "java&#10;script:x" has become "javascript:x" by now, which has a scheme that isn't listed,
  // and fails.
  return !SCHEME_RE.test(address) || MD_SAFE_URL_RE.test(address)
}

function isKept(tag: string, name: string, value: string): boolean {
  if (name.startsWith('on')) return false
  if (MD_URL_ATTRS.has(name)) return tag !== 'input' && isSafeUrlValue(value)
  if (name === 'style') return value.trim() !== '' && !UNSAFE_STYLE_RE.test(unescapeHtml(value))
  if (name === 'class' || name === 'id' || /^(?:data|aria)-[a-z\d_-]+$/.test(name)) return true
  // A tag without a list of its own keeps nothing that gets this far.
  return MD_TAG_ATTRS[tag]?.includes(name) ?? false
}

/**
 * Ampersands stay as they are, so a reference already in the value, such as "&amp;", isn't escaped
 * twice.
 */
const quote = (value: string) =>
  value.replaceAll('"', '&quot;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** One attribute as it may stand in the page, or nothing. */
export const buildSafeAttrHtml = (tag: string, rawName: string, value: string): string => {
  const name = rawName.toLowerCase()
  return isKept(tag, name, value) ? `${name}="${quote(value)}"` : ''
}
