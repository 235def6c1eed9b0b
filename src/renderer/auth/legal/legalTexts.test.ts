// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { renderLegalMarkdown } from './renderLegalMarkdown'

const render = (markdown: string) => {
  const container = document.createElement('article')
  renderLegalMarkdown(container, markdown)
  return container
}
/**
 * Vite turns the glob into an object of raw texts keyed by relative path, such as
 * './userAgreement.zh.md', which is the form read builds.
 */
const texts = import.meta.glob<string>('./*.md', { query: '?raw', import: 'default', eager: true })
const read = (name: string) => texts[`./${name}.md`]!

test.each(['userAgreement', 'privacyPolicy'])('both languages of the %s say the same', (kind) => {
  const [zh, en] = ['zh', 'en'].map((language) => render(read(`${kind}.${language}`)))
  // The wording differs between languages, so tables are compared in order by their number of rows
  // and the cells of their first row.
  const shape = (article: HTMLElement) =>
    [...article.querySelectorAll('table')].map((table) => [
      table.rows.length,
      table.rows[0]!.cells.length,
    ])
  expect(shape(zh!)).toEqual(shape(en!))
  expect(zh!.querySelectorAll('h1')).toHaveLength(1)
})

test('markup and addresses of a document are text', () => {
  const article = render('| a |\n| --- |\n| <img src=x> https://example.com |')
  // One query covers both: the tag must not become an image, nor the address a link.
  expect(article.querySelector('img, a')).toBeNull()
  expect(article.querySelector('td')!.textContent).toBe('<img src=x> https://example.com')
})
