import MarkdownIt from 'markdown-it'

/** Markup in a document stays text, and so do bare addresses. */
const renderer = new MarkdownIt('commonmark', {
  html: false,
  linkify: false,
  breaks: false,
}).enable('table')

export function renderLegalMarkdown(container: HTMLElement, markdown: string): void {
  container.innerHTML = renderer.render(markdown)
}
