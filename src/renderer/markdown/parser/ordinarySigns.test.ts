/*
 * Each text is rendered on its own by one shared parser and compared with an exact string. The
 * first table holds texts whose signs must come out unchanged, the second texts whose signs must
 * turn into tags or emoji, so a looser or stricter pattern for a sign shows up in one of them.
 */
import { expect, test } from 'vitest'
import { answerParser } from '../testing/answerParser'

const parser = answerParser()

// Input and expected output are one string, so a text here can't hold a character that the
// renderer escapes, such as & or <.
test.each([
  'C++11和C++14，C++和C++的区别',
  '++i和i++，使用++i和++j',
  'a==b and c==d',
  'f(x)==(y)或g(x)==(z)',
  'a===b或c===d',
  '10^5和10^6，2^10^3',
  '海报60*90cm和80*120cm，盒子10*20*30',
  '长*宽=面积，长*宽*高=体积，a*b+c*d',
  'x**2和y**2',
  '支持*.png、*.jpg和*.svg',
  '姓名*、电话*为必填',
  '填空：____和____，因为___。',
  '3~5天或6~8天',
  'user:id:42，比例10:100:5',
  '__init__.py',
  '**/*.ts, src/**/*.vue and **/test/**/*.js in **/*',
  '/* a */ and /** b */',
  'f(**a) x, **b and (a+b)**2 + (c)**2',
])('%s stays as it is', (text) => expect(parser.renderInline(text)).toBe(text))

test.each([
  ['H~2~O', 'H<sub>2</sub>O'],
  ['E=mc^2^，29^th^', 'E=mc<sup>2</sup>，29<sup>th</sup>'],
  ['这是++新增的++文字', '这是<ins>新增的</ins>文字'],
  ['选==A==，==key words==.', '选<mark>A</mark>，<mark>key words</mark>.'],
  ['un*frigging*real，**3**个*重点*', 'un<em>frigging</em>real，<strong>3</strong>个<em>重点</em>'],
  [
    '__a__、_b_，**重点：**后文，是**1.5倍**',
    '<strong>a</strong>、<em>b</em>，<strong>重点：</strong>后文，是<strong>1.5倍</strong>',
  ],
  [
    '**价格:**100元，**Note:**text, **50%**off',
    '<strong>价格:</strong>100元，<strong>Note:</strong>text, <strong>50%</strong>off',
  ],
  ['完成:tada: :+1:', '完成🎉 👍'],
])('%s is marked up', (text, html) => expect(parser.renderInline(text)).toBe(html))
