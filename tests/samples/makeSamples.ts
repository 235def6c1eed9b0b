import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { makeSamples as makePracticeFiles } from '../../agent/practice/samples'
import { makeDocx, paragraph } from '../../agent/practice/samples/office/makeDocx'
import { makeXlsx } from '../../agent/practice/samples/office/makeXlsx'
import { makePdf } from '../../agent/practice/samples/makePdf'

const folder = (name: string) => {
  const from = path.join(import.meta.dirname, name)
  return Object.fromEntries(
    readdirSync(from).map((file) => [file, readFileSync(path.join(from, file))] as const),
  )
}

const CODE = {
  'code/app.ts': 'export const sum = (a: number, b: number): number => a + b // 求和\n',
  'code/app.py': 'def greet(name):\n    """问候"""\n    return f"你好 {name}"\n',
  'code/Main.java': 'class Main { public static void main(String[] args) { } }\n',
  'code/view.vue': '<script setup>\nconst a = 1\n</script>\n<template><p>{{ a }}</p></template>\n',
  'code/style.css': 'main { display: grid; gap: 8px; }\n',
  'code/run.sh': '#!/bin/sh\nset -e\necho "done"\n',
  'code/data.sql': "select name from courses where week = 3 and title like '%色彩%';\n",
  'code/settings.yaml': 'title: 设计基础\nweeks:\n  - 1\n  - 2\n',
  'code/page.xml': '<course week="1"><title>色彩</title></course>\n',
  'code/minified.js': `var a=[${'1234567,'.repeat(4_000)}0];\n`,
}

const gbk = readFileSync(path.join(import.meta.dirname, 'recorded/gbk.csv'))
const utf16 = (text: string) => Buffer.from(`\uFEFF${text}`, 'utf16le')
const WEB_PAGE =
  '<html><head><meta charset="utf-8"></head><body><h1>教学计划</h1><table border="1"><tr><td>第一周</td><td>色彩</td></tr></table></body></html>'

const TEXTS = {
  'texts/empty.txt': '',
  'texts/gbk.txt': gbk,
  'texts/gbk.csv': gbk,
  'texts/really-csv.xls': gbk,
  'texts/utf16.txt': utf16('第一行 First\r\n第二行 Second\r\n'),
  'texts/utf16-tabs.csv': utf16('姓名\t分数\r\n李明\t91\r\n'),
  'texts/windows-lines.txt': '第一行\r\n第二行\r\n',
  'texts/long-line.txt': `开始${'这是一个没有换行的长句子，'.repeat(2_000)}结束`,
  // "中文" in the encoding of Chinese Windows.
  'texts/old-page.html': Buffer.from('<meta charset="gb2312"><h1>\xd6\xd0\xce\xc4</h1>', 'latin1'),
  'texts/web-page.doc': WEB_PAGE,
  'texts/web-page.xls': WEB_PAGE,
  'texts/long.md': `# 长讲义\n\n${'## 小节\n\n一段 **重点** 文字和 $a^2+b^2$。\n\n- 要点\n\n'.repeat(9_000)}# 结尾\n`,
  'texts/drawing.svg':
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"><defs><pattern id="p" width="10" height="10" patternUnits="userSpaceOnUse"><circle cx="5" cy="5" r="3" fill="teal"/></pattern></defs><rect width="200" height="100" fill="url(#p)"/><text x="20" y="55" font-size="20">图案</text></svg>',
  'texts/unknown.xyz': 'an unknown kind',
  'texts/settings.env': 'MODE=课堂\n',
}

const formula = (text: string) => `<row><c><f>${text}</f></c></row>`

/** What other programs and people leave behind, some of it odd. */
async function makeOffice(): Promise<Record<string, Buffer>> {
  const wide = Array.from({ length: 60 }, (_, column) => `第 ${column + 1} 列`)
  return {
    'made/no-results.xlsx': await makeXlsx({ 合计: [['数量', 3]] }, formula('SUM(B1:B1)*2')),
    'made/last-cell.xlsx': await makeXlsx(
      { 远: [['开始']] },
      '<row r="1048576"><c r="XFD1048576"><v>7</v></c></row>',
    ),
    'made/wide.xlsx': await makeXlsx({ 宽: Array.from({ length: 300 }, () => wide) }),
    'made/long.docx': await makeDocx(paragraph('很长的文档里的一段文字。').repeat(600)),
    'made/long.pdf': makePdf(80),
  }
}

/** Some 60 files of all kinds that users open, by their names. */
export async function makeSamples(): Promise<Record<string, string | Buffer>> {
  return {
    ...(await makePracticeFiles()),
    ...folder('office'),
    ...folder('recorded'),
    ...(await makeOffice()),
    ...CODE,
    ...TEXTS,
  }
}
