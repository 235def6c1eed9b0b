// @vitest-environment happy-dom
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { i18n } from '.'
import sentences from './catalogues/en-US/host.json'
import { inPageLanguage } from './inPageLanguage'

test.each([
  [
    '沙箱服务返回错误（-32000）：out of memory',
    'The sandbox service returned an error (-32000): out of memory',
  ],
  [
    '本地任务不可用：缺少运行时清单：/a/b.json（请先执行 npm run build 构建本地运行时）',
    "Tasks can't run on this device: The local runtime's manifest is missing: /a/b.json (run npm run build first)",
  ],
  [
    '发现模型失败：API Key 无效或已过期（HTTP 401）：no such key',
    'The models could not be listed: The API key is invalid or has expired (HTTP 401): no such key',
  ],
  ['文件不存在或已被删除', 'The file does not exist or was deleted'],
  ['海报', '海报'],
])('%s is read in English as: %s', (chinese, english) => {
  i18n.global.locale.value = 'zh-CN'
  expect(inPageLanguage(chinese)).toBe(chinese)
  i18n.global.locale.value = 'en-US'
  expect(inPageLanguage(chinese)).toBe(english)
})

test('every translated sentence is still said by somebody', () => {
  const sources = ['src', 'runtime', 'agent']
    .flatMap((room) =>
      readdirSync(room, { recursive: true, encoding: 'utf8' }).map((file) => path.join(room, file)),
    )
    .filter((file) => /(?<!\.test)\.ts$/.test(file))
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n')
  const isSaid = (sentence: string) =>
    sentence.split(/\{\w+\}/).every((piece) => sources.includes(piece))
  expect(Object.keys(sentences).filter((sentence) => !isSaid(sentence))).toEqual([])
})
