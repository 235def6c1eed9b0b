/*
 * Turns a code block into markup according to its language. Mermaid becomes a placeholder that
 * carries its source in an attribute, math and latex become a display formula between double
 * dollar signs, and the rest becomes a block with a header, a copy button and the escaped code.
 */
import { escapeAttr } from './escapeAttr'

const PLAIN_LANGUAGES = new Set(['', 'text', 'plain'])

/**
 * Runs on across texts, so two blocks drawn here within the same millisecond still get different
 * ids.
 */
let codeBlockSeq = 0

const icon = (className: string, name: string) =>
  `<span class="material-symbols-rounded ${className}">${name}</span>`

/**
 * The target is the id of the code element, so both have to be given the same one.
 */
const copyButton = (id: string) =>
  `<button type="button" class="chat-msg__code-copy js-chat-code-copy" data-target="${id}"` +
  ` title="复制代码" aria-label="复制代码">${icon('chat-msg__code-copy-icon', 'content_copy')}` +
  '<span class="chat-msg__code-copy-text">复制</span></button>'

/** The filter that cleans the markup would turn a bare line break into a blank. */
const keepBreaks = (text: string) => escapeAttr(text).replaceAll('\n', '&#10;')

const diagram = (id: string, code: string) =>
  `<div class="chat-md__mermaid" data-mermaid-id="mmd-${id}" data-mermaid-src="${keepBreaks(code)}">` +
  `<div class="chat-md__mermaid-placeholder">${icon('', 'schema')}` +
  '<span>Mermaid 图表加载中…</span></div></div>'

/** A code block with its language and a button that copies it. Its colours come once it is shown. */
export function codeRenderer(code: string, info = ''): string {
  // Lower case, so that "```Mermaid" is drawn as a diagram too.
  const language = info.toLowerCase()
  const id = `sdx-${Date.now().toString(36)}-${++codeBlockSeq}`
  if (language === 'mermaid') return diagram(id, code)
  if (language === 'math' || language === 'latex')
    return `<div class="chat-md__math-block" data-math-display="1">$$${escapeAttr(code)}$$</div>`
  // Counts the parts between breaks: "a\nb" gives 2, and an empty block gives 1. A final break
  // would count as one more line, so the caller removes it.
  const lines = code.split('\n').length
  // Plain text gets no language class, though the header still names it, with "text" for an empty
  // language.
  const languageClass = PLAIN_LANGUAGES.has(language) ? '' : ` language-${escapeAttr(language)}`
  return (
    `<div class="chat-msg__code-block" data-sdx-line-count="${lines}">` +
    '<div class="chat-msg__code-header"><span class="chat-msg__code-lang">' +
    `<span class="chat-msg__code-lang-text">${escapeAttr(language || 'text')}</span></span>` +
    `<div class="chat-msg__code-actions">${copyButton(id)}</div></div>` +
    `<pre class="chat-msg__code-pre"><code id="${id}" class="chat-msg__code-content${languageClass}"` +
    ` data-sdx-defer-highlight="1">${escapeAttr(code)}</code></pre></div>`
  )
}
