// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { i18n, t } from '.'
import { enUS } from './catalogues/en-US'
import { zhCN } from './catalogues/zh-CN'

/** Every text by its dotted key. */
const flatten = (tree: object, path = ''): Array<[string, string]> =>
  Object.entries(tree).flatMap(([name, value]) =>
    typeof value === 'string' ? [[path + name, value]] : flatten(value, `${path}${name}.`),
  )

const placeholders = ([key, text]: [string, string]) => [
  key,
  ...new Set([...text.matchAll(/\{(\w+)\}/g)].map(([, name]) => name).sort()),
]

beforeEach(() => {
  i18n.global.locale.value = 'en-US'
})

test('both languages have the same texts with the same placeholders', () => {
  expect(flatten(enUS).map(placeholders)).toEqual(flatten(zhCN).map(placeholders))
})

test('every text can be read, and shows what the catalogue says', () => {
  for (const locale of ['zh-CN', 'en-US'] as const) {
    i18n.global.locale.value = locale
    for (const [key, text] of flatten(locale === 'en-US' ? enUS : zhCN)) {
      if (text.includes(' | ')) continue
      const values = Object.fromEntries(
        placeholders([key, text]).map((name) => [name, `{${name}}`]),
      )
      expect(t(key, values), key).toBe(text)
    }
  }
})

test('a count of one takes the first form, any other the second', () => {
  const uses = [0, 1, 2].map((n) => t('common.count.usage', { n }, n))
  expect(uses).toEqual(['0 uses', '1 use', '2 uses'])
  expect(t('chat.shell.input.materialCount', undefined, 0)).toBe('materials')
  i18n.global.locale.value = 'zh-CN'
  expect(t('common.count.usage', { n: 1 }, 1)).toBe('1次使用')
})

test('an unknown key stands for itself', () => {
  expect(t('common.no.such.text')).toBe('common.no.such.text')
})
