// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { readTextClick } from './textClick'

/**
 * A row gives the markup, the kind it should lead to and the one value that stands beside that
 * kind; rows that should lead to nothing leave the value out.
 */
const CASES: [markup: string, kind: string | undefined, what?: string][] = [
  ['<a href="suggest"> 追问：为什么？ </a>', 'suggest', '为什么？'],
  ['<a href="report.pdf?x=1">report</a>', 'path', 'report.pdf'],
  ['<a href="/workspace/Makefile">rules</a>', 'path', '/workspace/Makefile'],
  ['<a href="posters/">all posters</a>', 'path', 'posters/'],
  ['<a href="/workspace/%E6%8A%A5%E5%91%8A.DOCX">报告</a>', 'path', '/workspace/报告.DOCX'],
  ['<a href="100%.md">share</a>', 'path', '100%.md'],
  ['<a href="https://example.com/report.pdf">web</a>', 'address', 'https://example.com/report.pdf'],
  ['<a href="mailto:me@example.rs">mail</a>', 'address', 'mailto:me@example.rs'],
  ['<a href="#note"><sup>1</sup></a>', 'anchor', 'note'],
  ['<a>no address</a>', undefined],
  ['<pre><code>/workspace/out/a b.png\n</code></pre>', 'path', '/workspace/out/a b.png'],
  ['<pre><code>index.html</code></pre>', 'path', 'index.html'],
  ['<pre><code>open index.html</code></pre>', undefined],
  ['<code>index.html</code>', undefined],
  ['<code class="sdx-clickable-path">out/</code>', 'path', 'out/'],
  ['<p>words</p>', undefined],
]

test.each(CASES)('a click on %s', (markup, kind, what) => {
  document.body.innerHTML = markup
  // The inner element stands in for the target, since a real click lands on the sup inside a link,
  // not on the link; markup without sup or code uses its outer element.
  const click = readTextClick(
    document.body.querySelector('sup, code') ?? document.body.children[0]!,
  )
  expect(click?.kind).toBe(kind)
  // Reads the value by position, so a TextClick has to be built with its kind first: { kind:
  // 'anchor', id: 'note' } gives 'note'.
  if (click) expect(Object.values(click)[1]).toBe(what)
})
