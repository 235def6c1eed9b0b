/**
 * Builds one long Markdown text from numbered copies of a section that holds many kinds of markup.
 * The long code and the wide table are made once, when the module loads, and shared by all copies,
 * which differ only in their number.
 */
const LONG_CODE = Array.from(
  { length: 60 },
  (_, line) => `  steps.push({ number: ${line + 1}, done: false })`,
).join('\n')

/**
 * Thirteen columns: the name, then twelve weeks aligned right. A cell is (row + 2) * week with
 * both counted from 0, so the last row runs from 0 to 44.
 */
const WIDE_TABLE = [
  `| 材料 |${Array.from({ length: 12 }, (_, week) => ` 第 ${week + 1} 周 |`).join('')}`,
  `| --- |${' ---: |'.repeat(12)}`,
  ...['卡纸', '丙烯颜料', '亚麻布'].map(
    (name, row) =>
      `| ${name} |${Array.from({ length: 12 }, (_, week) => ` ${(row + 2) * week} |`).join('')}`,
  ),
].join('\n')

/**
 * The number is also in the names of the footnote and the reference, so that the definitions in
 * joined copies don't clash. The picture's path ends like that of the poster which the markdown
 * play writes first.
 */
const section = (number: number) => `
# ${number}. 图书馆海报：设计说明

这一段里有 **粗体**、*斜体*、***两者***、~~删除线~~、++下划线++、==标记==、H~2~O、x^2^、\`行内代码\` 和一个 emoji :rocket:。
中文**紧挨着**的粗体也要显示。价格 $5 和 $10 不是公式，$a^2 + b^2 = c^2$ 才是。

## 步骤

1. 收集素材
   - 照片
   - 字体
     - 宋体
     - Inter
2. 画草图
3. 定稿

- [x] 已完成的任务
- [ ] 还没做的任务

> 留白不是空白。
>
> > 引用里还有引用。

## 表格

| 版本 | 尺寸 | 说明 |
| :--- | :---: | ---: |
| A | 210 × 297 | 带 \`代码\` 和 **粗体** |
| B | 420 × 594 | [链接](https://example.com/poster?size=a2&lang=zh) |

${WIDE_TABLE}

## 代码

\`\`\`ts
const steps: Array<{ number: number; done: boolean }> = []
if (steps.length < 1 && !steps[0]?.done) {
${LONG_CODE}
}
\`\`\`

\`\`\`html
<p class="a">&lt;保持原样&gt; &amp; 不执行</p>
\`\`\`

\`\`\`svg
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40"><rect width="120" height="40" rx="8" fill="#1dc78a"/></svg>
\`\`\`

\`\`\`mermaid
flowchart LR
  素材 --> 草图 --> 定稿
\`\`\`

## 公式

$$
\\int_0^1 x^2 \\, dx = \\frac{1}{3}
$$

## 其他

术语
: 一种解释。

*[SVG]: Scalable Vector Graphics

SVG 可以无损放大[^${number}]。自动链接：https://example.com ，参考链接：[示例][ref-${number}]。

![练习海报](/workspace/practice/poster.svg "海报")

---

Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft

[^${number}]: 脚注在这里。

[ref-${number}]: https://example.com/reference
`

/** Everything that Markdown has, as often as wanted. */
export const markdownAnswer = (sections: number) =>
  Array.from({ length: sections }, (_, index) => section(index + 1)).join('\n')
