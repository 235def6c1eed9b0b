import { signOf } from '../text/signOf'
import { attributeOf } from './attributeOf'
import { eachElement } from './eachElement'
import { INSTRUCTION_RE, writeEquations } from './writeEquations'

/** The style of phonetic guides, by which they can be found where a document is drawn. */
export const GUIDE_STYLE = 'phonetic-guide'

/** What stands around texts, rows and cells: content controls, changes that were tracked, fields. */
const WRAPPER_RE =
  /<\/?w:(?:sdt|sdtContent|customXml|smartTag|ins|moveTo|bdo|dir|fldSimple|fldChar)(?:\s[^<>]*)?>/g
/** A sign by its number in a font of signs, which only some systems have. */
const SYMBOL_RE = /<w:sym\s[^<>]*>/g
/** Of the number of a note, which is raised anyway, and counted twice by readers that raise it again. */
const RAISED_NOTE_RE =
  /<w:vertAlign\s[^<>]*>(?=(?:<w:\w+[^<>]*>){0,9}<\/w:rPr>\s*<w:(?:foot|end)noteReference)/g
const TEXT_RE = /<w:t(?:\s[^<>]*)?>[^<]*/g

function writeSymbol(symbol: string): string {
  const code = attributeOf(symbol, 'w:char') ?? ''
  const sign = signOf(attributeOf(symbol, 'w:font') ?? '', parseInt(code, 16))
  if (sign) return `<w:t>${sign}</w:t>`
  // Other fonts have their signs where all have them.
  return /^[2-9][\da-f]{3}$/i.test(code) ? `<w:t>&#x${code};</w:t>` : symbol
}

/** As markup. */
export const textIn = (markup: string) =>
  (markup.match(TEXT_RE) ?? []).map((text) => text.slice(text.indexOf('>') + 1)).join('')

/** Behind its word, as in "床(chuáng)". Both stand within a run, which readers don't look into. */
function writeGuide(ruby: string): string {
  const [guide = '', rest = ''] = ruby.split('<w:rubyBase>')
  const [word = ''] = rest.split('</w:rubyBase>')
  const style = `<w:rPr><w:rStyle w:val="${GUIDE_STYLE}"/></w:rPr>`
  return `</w:r>${word}<w:r>${style}<w:t>(${textIn(guide)})</w:t></w:r><w:r>`
}

const valuesOf = (markup: string, name: string) =>
  Array.from(
    markup.matchAll(new RegExp(`<w:${name}(?:\\s+w:val="([^"]*)")?`, 'g')),
    ([, value = '1']) => value,
  )

/** Whether a box of an older form is ticked, or what was chosen in its list. */
function writeFormField(field: string): string {
  const [standard = '0'] = valuesOf(field, 'default')
  const entries = valuesOf(field, 'listEntry')
  if (entries.length > 0)
    return `<w:t>${entries[Number(valuesOf(field, 'result')[0] ?? standard)] ?? ''}</w:t>`
  if (!field.includes('<w:checkBox>')) return ''
  const [state = standard] = valuesOf(field, 'checked')
  return `<w:t>${/^(?:1|true|on)$/.test(state) ? '☒' : '☐'}</w:t>`
}

/** The markup of a document's text in a form that readers know, since they leave out what they don't. */
export function simplifyMarkup(markup: string): string {
  const withoutForms = eachElement(writeEquations(markup), 'w:ffData', writeFormField)
  return eachElement(withoutForms, 'w:ruby', writeGuide)
    .replace(INSTRUCTION_RE, '')
    .replace(WRAPPER_RE, '')
    .replace(SYMBOL_RE, writeSymbol)
    .replace(RAISED_NOTE_RE, '')
    .replace(/<w:noBreakHyphen\s*\/>/g, '<w:t>\u2011</w:t>')
    .replace(/<w:cr\s*\/>/g, '<w:br/>')
}
