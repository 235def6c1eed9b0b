import { Marked } from 'marked'
import type { Tokens } from 'marked'
import { codeRenderer } from './codeRenderer'
import { escapeAttr } from './escapeAttr'
import { toLocalImageUrl } from './imageAddress'
import { createSlugger } from './slugify'

/** @param restoreMath gives code its formulas back, which stay text there */
export function createParser(restoreMath: (text: string) => string): Marked {
  const slugify = createSlugger()
  const cell = (tag: string, { align }: Tokens.TableCell, content: string) =>
    `<${tag}${align ? ` style="text-align:${align}"` : ''}>${content}</${tag}>`

  return new Marked({
    gfm: true,
    breaks: true,
    renderer: {
      code: ({ text, lang }) => codeRenderer(restoreMath(text), lang),
      codespan: ({ text }) =>
        `<code class="chat-md__inline-code">${escapeAttr(restoreMath(text))}</code>`,
      table({ header, rows }) {
        const row = (tag: string, cells: Tokens.TableCell[]) =>
          `<tr>${cells.map((it) => cell(tag, it, this.parser.parseInline(it.tokens))).join('')}</tr>`
        const body = rows.map((cells) => row('td', cells)).join('')
        return (
          '<div class="md-table-wrapper"><table class="md-table">' +
          `<thead>${row('th', header)}</thead><tbody>${body}</tbody></table></div>`
        )
      },
      listitem({ task, checked, tokens }) {
        const content = this.parser.parse(tokens)
        if (!task) return `<li>${content}</li>\n`
        const box = `<input type="checkbox" class="chat-md__task-checkbox" disabled${checked ? ' checked' : ''}>`
        return (
          `<li class="chat-md__task-item"><span class="chat-md__task-indicator">${box}</span>` +
          `<span class="chat-md__task-text">${content}</span></li>\n`
        )
      },
      // Drawn with its item.
      checkbox: () => '',
      heading({ depth, tokens }) {
        const content = this.parser.parseInline(tokens)
        return `<h${depth} id="${escapeAttr(slugify(content))}">${content}</h${depth}>\n`
      },
      image({ href, text, title }) {
        const address = escapeAttr(toLocalImageUrl(href))
        const titleText = title ? ` title="${escapeAttr(title)}"` : ''
        return `<img src="${address}" alt="${escapeAttr(text)}"${titleText}>`
      },
    },
  })
}
