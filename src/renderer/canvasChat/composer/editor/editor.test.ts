// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createSkillChip } from './chipElements'
import { clearEmptyMarkup, readEditorText, writeEditorText } from './editorText'

/**
 * The chip is put in after the markup is parsed, since setting innerHTML would wipe it out.
 */
function editorWith(html: string, hasChip = false): HTMLElement {
  const editor = document.createElement('div')
  editor.innerHTML = html
  if (hasChip) editor.prepend(createSkillChip('Posters'))
  return editor
}

// In the last row the br already ends the first paragraph's line, so its block adds no second
// break: "a\n", then "a\nb\n", and the trailing break is cut. In the third row a div adds a break
// behind itself but none before, hence "ab".
test.each([
  ['a<br>b<br><br>', 'a\nb'],
  ['<div>a</div><div>b</div>', 'a\nb'],
  ['a<div>b</div>', 'ab'],
  ['\u200B  a <i>b</i><!-- c -->', '  a b'],
  ['<p>a<br></p><p>b</p>', 'a\nb'],
])('%s reads as %j, and chips add nothing', (html, text) => {
  expect(readEditorText(editorWith(html))).toBe(text)
  expect(readEditorText(editorWith(html, true))).toBe(text)
})

test('text is replaced behind the chips, which stay', () => {
  const editor = editorWith('\u200Bold', true)
  writeEditorText(editor, 'x\n\n<b>')
  expect(readEditorText(editor)).toBe('x\n\n<b>')
  writeEditorText(editor, '')
  // The one child left is the chip: empty text writes no text node.
  expect(editor.childNodes).toHaveLength(1)
})

test('nothing is left of blank lines where nothing is written', () => {
  const plain = editorWith(' <br><br>')
  clearEmptyMarkup(plain)
  expect(plain.innerHTML).toBe('')
  const withChip = editorWith(' <br>', true)
  clearEmptyMarkup(withChip)
  // The blank text node survives beside a chip; only the line breaks go.
  expect([...withChip.childNodes].map(({ nodeName }) => nodeName)).toEqual(['SPAN', '#text'])
})
