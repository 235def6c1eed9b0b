import { expect, test } from 'vitest'
import { extractDollarEnclosedStrings, restoreString } from './dollarSpans'

test.each([
  'from $5 to $10',
  'Basic $5/month, Pro: $10/month',
  '$100-$200',
  '100$ - 200$',
  '100$/1,200.50$',
  '100$ &lt; 200$',
  '$ USD 5 $',
  '$HOME/bin 和 $PATH',
  'PHP: $a = $b;',
  '${name}和${value}',
  '原价 $ 99 $ 元',
  '$**Price** and _more_$',
  '$5\n**Price**: now$',
  '$ &#39;so-called&#39; and doesn&#39;t $',
  '\\[{&quot;a&quot;: 1}\\]',
  '$## Costs$',
  '$user_id和$user_name',
  '$(document).on(() => $(this))',
])('%j is about money or data, and comes back as it was', (text) => {
  const { transformed, extracted } = extractDollarEnclosedStrings(text)
  expect(extracted).toHaveLength(1)
  expect(restoreString(transformed, extracted)).toBe(text)
})

test.each([
  '$x$',
  '$-1$',
  '2$x^2$',
  '$E=mc^2$',
  '$\\alpha_1 + _2$',
  '$(1, 2)$',
  '$x &lt; y$',
  '$f(x)$',
  'the $n$th of $x^2 $ and $\\{a\\}$',
  '$f&#39;(x) = 2x$',
  '$\\\\frac{1}{2}$',
  '\\[x^2\\]',
  '$$\n100\n$$',
  '$ $',
  '$a_1 + a_2$ and $a_{ij} = b_{ij}$',
  '$5*x + 3*y$',
  '$\\$500$',
  '$2x$, $|x|$, $n!$, $x, y$ and $ABC$',
])('%j stays for the typesetter', (text) => {
  expect(extractDollarEnclosedStrings(text)).toEqual({ transformed: text, extracted: [] })
})

test.each([
  ['单价$5和$x$件', '$x$'],
  ['for $5: $$x^2$$ and $6', '$$x^2$$'],
  ['$9 or $f(x)=x^2$ or $9', '$f(x)=x^2$'],
])('%j holds the formula %j and money', (text, formula) => {
  const { transformed, extracted } = extractDollarEnclosedStrings(text)
  expect(transformed).toContain(formula)
  expect(transformed.replace(formula, '')).not.toContain('$')
  expect(restoreString(transformed, extracted)).toBe(text)
})

test('money and formulas live in one sentence', () => {
  const text = 'Pay $5 or $6: $x^2$ and $$100$$ (\\[see #1\\])'
  const { transformed, extracted } = extractDollarEnclosedStrings(text)
  expect(transformed).toBe('Pay __PLACEHOLDER_1__6: $x^2$ and $$100$$ (__PLACEHOLDER_0__)')
  expect(restoreString(transformed, extracted)).toBe(text)
})
