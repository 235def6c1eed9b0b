import { element } from '../../../ui/element'
import { sealContent } from '../frame/sealContent'

/** The renderers bring grounds of their own, which would hide the page's. */
const GROUND = `
  .docx-wrapper { padding: 24px !important; background: none !important }
  .docx-wrapper > section.docx { margin-bottom: 16px !important; box-shadow: 0 1px 6px #0f172a24 !important }
  /* Sections that share a page follow one another. */
  section.docx > article:has(+ article) { margin-bottom: 0 !important }
  /* A document may leave out the size of its pages. */
  .docx-wrapper > section.docx:not([style*='width']) {
    width: 595pt; min-height: 842pt; padding: 72pt 90pt }
  /* Shapes with a text stand in their line, unless they say otherwise. */
  .docx p span > div:has(> svg) { display: contents }
  @counter-style decimalEnclosedCircle {
    system: fixed; symbols: ① ② ③ ④ ⑤ ⑥ ⑦ ⑧ ⑨ ⑩ ⑪ ⑫ ⑬ ⑭ ⑮ ⑯ ⑰ ⑱ ⑲ ⑳; suffix: '' }
  @counter-style decimalEnclosedCircleChinese { system: extends decimalEnclosedCircle }
  .graphic { display: inline-block; overflow: hidden; text-indent: 0 }
  .docx rt { padding: 0 0.2em }
  .docx :is(svg, foreignObject) { overflow: visible }
  .slide { overflow: hidden; margin-bottom: 24px; box-shadow: 0 1px 6px #0f172a24 }
  .slide > * { transform-origin: 0 0 }
  /* Each part is measured once more where it stands, and alone. */
  .slide > * > * { contain: layout size }
  /* Only words that are longer than a line break within. */
  .slide div { line-break: auto !important; word-break: normal !important }
  .undrawn {
    border: 0 !important; background: var(--color-sunken) !important;
    color: var(--color-text-muted) !important; font: 16px sans-serif !important }`

/** A place of its own for a document, whose styles and names reach nothing of the page. */
export function createDocumentRoot(className: string) {
  const host = element('div', className, {})
  sealContent(host)
  const shadow = host.attachShadow({ mode: 'open' })
  shadow.append(element('style', '', {}, GROUND))
  return { host, shadow }
}
