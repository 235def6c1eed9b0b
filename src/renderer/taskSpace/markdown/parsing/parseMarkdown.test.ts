// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { parseMarkdown } from './parseMarkdown'

// Each part has to occur somewhere in the markup; the rest isn't compared. The second "Intro" gets
// a number, and "# !" has no letter or digit left for a slug, so it falls back to "heading".
// Formulas inside code come back as their source, and one in plain text keeps its dollar signs
// with "<" escaped.
test.each([
  [
    '# Intro\n# Intro\n# !\n# A & B',
    ['id="intro"', 'id="intro-1"', 'id="heading"', 'id="a-amp-b"'],
  ],
  [
    '- [x] done\n- [ ] open',
    ['type="checkbox" class="chat-md__task-checkbox" disabled="" checked=""'],
  ],
  [
    '|a|b|\n|:-:|-|\n|*1*|2|',
    ['<th style="text-align:center">a</th>', '<td style="text-align:center"><em>1</em>'],
  ],
  ['![x](/Users/me/a.PNG) ![y](img/b.png)', ['src="file:///Users/me/a.PNG"', 'src="img/b.png"']],
  ['$a<b$ and `$c$` and\n~~~\n$d$\n~~~', ['$a&lt;b$', '>$c$</code>', '>$d$</code>']],
  ['```Mermaid\na-->b\n```', ['data-mermaid-src="a--&gt;b"']],
  ['```js\nif (a < b) {}\n```', ['language-js"', 'if (a &lt; b) {}']],
  ['a\nb ~~c~~', ['a<br>b <del>c</del>']],
])('%j becomes markup', (source, parts) => {
  const html = parseMarkdown(source)
  for (const part of parts) expect(html).toContain(part)
})

// Signs that could mark emphasis, deletion or a formula but are ordinary here. The paragraph tags
// in the expected text make sure that nothing was added or lost: "2*3*4=24" keeps both asterisks.
test.each([
  '填空：____和____，长*宽*高，2*3*4=24',
  '3~5天或6~8天，a==b，C++11和C++14',
  '$HOME/bin 和 $PATH',
])('%s stays as it is', (text) => expect(parseMarkdown(text)).toContain(`<p>${text}</p>`))

test('words between Chinese ones are marked and linked without blanks around them', () => {
  const html = parseMarkdown('**重点：**见https://a.test/x，然后')
  // The expected text stops after the address, since the attributes that cleaning adds to links
  // follow it.
  expect(html).toContain('<strong>重点：</strong>见<a href="https://a.test/x"')
  // The full-width comma ends the address and stays outside the link.
  expect(html).toContain('>https://a.test/x</a>，然后')
})

test('shows one check box for each entry of a task list', () => {
  // The blank line makes this a loose list, which must neither lose a box nor draw one twice.
  expect(parseMarkdown('- [x] a\n- [ ] b\n\n- [x] c').match(/<input/g)).toHaveLength(3)
})

// Tags that aren't allowed go in different ways: script and iframe vanish with their content, form
// and svg stay as escaped text, and an input that is no check box is dropped.
test.each([
  ['<img src=x onerror=alert(1)>', '<img src="x">'],
  [
    '<a title="t" href="http://e.x">l</a>',
    '<a title="t" href="http://e.x" target="_blank" rel="noopener">',
  ],
  [
    '<a target=_self href="http://e.x">l</a>',
    '<a href="http://e.x" target="_blank" rel="noopener">',
  ],
  ['<a href="#x">l</a>', '<a href="#x">l</a>'],
  ['<a href="java&#10;script&colon;alert(1)">l</a>', '<a>l</a>'],
  ['<a href=" jAvAscript:alert(1)">l</a>', '<a>l</a>'],
  ['[l](javascript:alert(1))', 'l'],
  ['<script>alert(1)</script>after', 'after'],
  ['<iframe src="http://e.x"></iframe>after', 'after'],
  ['<form action="/x">', '&lt;form'],
  ['<input type="text" value="x">end', 'end'],
  ['<div style="background:url(http://e.x)">d</div>', '<div>d</div>'],
  ['<div style="background:u&#114;l(http://e.x)">d</div>', '<div>d</div>'],
  ['$<img src=x onerror=alert(1)>$', 'src="x"'],
  ['<svg><use href="#a"/></svg>', '&lt;svg'],
])('%j keeps nothing that runs, frames or leads away', (source, expected) => {
  const html = parseMarkdown(source)
  expect(html).toContain(expected)
  // Read as a tree, so that a tag shown as text, such as "&lt;form", doesn't count while a real
  // element would.
  const tree = document.createElement('template')
  tree.innerHTML = html
  expect(tree.content.querySelector('script, iframe, form, svg, [onerror], [type=text]')).toBe(null)
})
