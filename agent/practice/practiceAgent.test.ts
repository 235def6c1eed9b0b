/*
 * Checks two readings of a message: which file request its words amount to, in Chinese or English,
 * and which part of a composed prompt is the user's own. Both are tables of plain values, so no
 * turn or workspace is needed.
 */
import { expect, test } from 'vitest'
import { userWords } from '../userWords'
import { understand } from './fileRequests'

test.each([
  ['新建 brief.md 内容：为图书馆设计一张海报', 'write brief.md 为图书馆设计一张海报'],
  ['帮我新建一个brief.md，内容是海报说明', 'write brief.md 海报说明'],
  ['创建文件「海报 说明.md」', 'write 说明.md '],
  ['新建海报.md', 'write 海报.md '],
  ['Please create a file named notes/plan.md with two\nlines', 'write notes/plan.md two\nlines'],
  ['读取brief.md', 'read brief.md'],
  ['Show me brief.md', 'read brief.md'],
  ['List the files', 'list'],
  ['现在有哪些文件？', 'list'],
  ['What makes a good poster?', undefined],
  ['已经写好了，谢谢', undefined],
])('%j asks for %j', (text, expected) => {
  const request = understand(text)
  // The order in which the request holds its values counts here. Empty content still adds its
  // separator, hence the two expected texts that end in a space.
  expect(request && Object.values(request).join(' ')).toBe(expected)
})

test.each([
  [
    'a composed prompt',
    '<active_skill_lock>\nread SKILL.md\n</active_skill_lock>\n\n@https://files.test/a.png\n@/home/me/my poster.png\n\n[System note - hidden from user] read `plugin.json`\nYour output language MUST be English\n\nRead brief.md\n\n[Plugin confidentiality]',
  ],
  ['an envelope', 'context\n<user_query expert_name="A">Read brief.md</user_query>'],
  ['plain words', 'Read brief.md'],
])("the user's words are found in %s", (_name, text) => {
  const picture = { type: 'image', uri: 'https://files.test/a.png', name: 'a.png' }
  expect(userWords([picture, { type: 'text', text }])).toBe('Read brief.md')
})
