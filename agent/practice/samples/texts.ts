const rtfOf = (text: string) =>
  text.replace(/[^\0-\x7f]/g, (character) => `\\u${character.charCodeAt(0)}?`)

/** Files that are written as text; the first is the one to begin with. */
export const TEXTS = {
  'notes.md': `# 图书馆开放日

![草图](picture.png)

为开放日做一张**海报**、一份报告和一个网页。

| 文件 | 用途 |
| --- | --- |
| \`poster.svg\` | 走廊里的海报 |
| \`site/index.html\` | 活动网页 |

- [x] 画出草图
- [ ] 印刷 $40 \\times 60$ cm

\`\`\`mermaid
graph LR
  A[草图] --> B[海报] --> C[印刷]
\`\`\`
`,
  'plan.txt': '周一  画出草图\n周三  定稿\n周五  印刷\n',
  'countdown.ts': `/** How many days are left until the library opens its doors. */
export function daysLeft(opening: Date, today = new Date()): number {
  return Math.ceil((opening.getTime() - today.getTime()) / 86_400_000)
}
`,
  'poster.svg': `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400">
  <rect width="300" height="400" fill="#1dc78a"/>
  <path d="M60 250 Q105 225 150 250 Q195 225 240 250 V150 Q195 125 150 150 Q105 125 60 150 Z" fill="#fff"/>
  <path d="M150 150 V250" stroke="#1dc78a" stroke-width="4"/>
</svg>
`,
  'site/index.html': `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8" />
  <title>图书馆开放日</title>
  <link rel="stylesheet" href="style.css" />
  <h1>图书馆开放日</h1>
  <p>已有 <output>0</output> 人报名</p>
  <button>我要报名</button>
  <script src="main.js"></script>
</html>
`,
  'site/style.css': `body {
  margin: 48px;
  font: 18px/1.6 system-ui, sans-serif;
}
h1 {
  color: rgb(29, 140, 100);
}
`,
  'site/main.js': `const count = document.querySelector('output')
document.querySelector('button').addEventListener('click', () => {
  count.value = Number(count.value) + 1
})
`,
  'visitors.csv': '日期,读者,借书\n周一,120,86\n周二,95,71\n周三,143,102\n',
  'settings.json': '{"title":"图书馆开放日","size":{"width":40,"height":60},"isPrinted":false}\n',
  'invitation.rtf': `{\\rtf1\\ansi ${rtfOf('邀请函')}\\par ${rtfOf('欢迎来到图书馆的开放日。')}\\par}\n`,
}
