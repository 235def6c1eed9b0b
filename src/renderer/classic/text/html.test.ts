// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { escapeHtml, unescapeHtml } from './html'

// The last two ampersands of the second text have neither a letter nor a number sign behind them,
// so the pattern finds no reference there.
test('markup stays text in both directions', () => {
  const markup = '</textarea><img src=x onerror="alert(1)"> &amp; more'
  expect(escapeHtml(markup)).toBe(
    '&lt;/textarea&gt;&lt;img src=x onerror="alert(1)"&gt; &amp;amp; more',
  )
  expect(unescapeHtml(escapeHtml(markup))).toBe(markup)
})

test('named and numeric references are decoded', () => {
  expect(unescapeHtml('&quot;&#39;&#x4e2d;&copy; a && b')).toBe('"\'中© a && b')
})
