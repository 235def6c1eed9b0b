// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import type { CustomModelEntry } from '../../../../shared/customModels'
import { i18n } from '../../../i18n'
import { capacity } from './capacity'
import { modelDraft, toModelEntry } from './modelDraft'
import { describeRouteError, newProviderDraft } from './providerDraft'
import {
  addReasoningLevel,
  canAddReasoningLevel,
  changeReasoningLevel,
  reasoningChoices,
  reasoningError,
  toggleReasoning,
} from './reasoning'

// The expected texts are the Chinese ones, so the locale must not depend on the machine.
beforeEach(() => void (i18n.global.locale.value = 'zh-CN'))

const NO_NUMBER = '容量请输入正整数或 K/M 简写，例如 128K'
const NOT_WHOLE = '容量必须为正整数'

// A number is the result, a text the error. "32.7k" is read as 32.7e3 and gives exactly 32,700,
// whereas "1.0005k" would be 1000.5 tokens and is refused. 9007199254740992 is one above the
// largest safe integer. "1e3" doesn't match the pattern, although `Number` could read it.
test.each([
  ['', undefined],
  [' 200000 ', 200_000],
  ['128K', 128_000],
  ['128 k', 128_000],
  ['1.5m', 1_500_000],
  ['16.1k', 16_100],
  ['32.7k', 32_700],
  ['2.01k', 2010],
  ['1.0005k', NOT_WHOLE],
  ['0.5', NOT_WHOLE],
  ['0', NOT_WHOLE],
  ['9007199254740992', NOT_WHOLE],
  ['1e3', NO_NUMBER],
  ['-5', NO_NUMBER],
  ['128KB', NO_NUMBER],
  ['128,000', NO_NUMBER],
])('"%s" is a capacity of %s', (text, tokens) => {
  if (typeof tokens === 'string') expect(() => capacity(text)).toThrow(tokens)
  else expect(capacity(text)).toBe(tokens)
})

// The round trip must keep an "off" of null apart from one with a value.
test.each<CustomModelEntry>([
  { id: 'plain', input: ['text'] },
  {
    id: 'full',
    name: 'Full',
    contextWindow: 128_000,
    maxTokens: 8192,
    input: ['text', 'image'],
    reasoningEfforts: { off: null, high: 'very much' },
  },
  { id: 'off has a value', input: ['text'], reasoningEfforts: { off: 'none', low: 'low' } },
])('model $id is saved as it was stored', (entry) =>
  expect(toModelEntry(modelDraft(entry))).toEqual(entry),
)

test('levels are added upwards, and only a value of the user moves on to another level', () => {
  const row = modelDraft()
  toggleReasoning(row)
  expect(row.reasoningEfforts).toEqual(['off', 'low', 'medium', 'high'])
  // From "high" it goes up to "xhigh" and "max"; only then is "minimal", below the others, taken.
  for (const added of ['xhigh', 'max', 'minimal']) {
    expect(canAddReasoningLevel(row)).toBe(true)
    addReasoningLevel(row)
    expect(row.reasoningEfforts.at(-1)).toBe(added)
  }
  expect(canAddReasoningLevel(row)).toBe(false)

  row.reasoningEfforts = ['off', 'low', 'high']
  // Levels in use elsewhere, "off" and "high", are left out, but the row's own level stays.
  expect(reasoningChoices(row, 'low')).toEqual(['minimal', 'low', 'medium', 'xhigh', 'max'])
  // A level that isn't among the known ones is still offered to the row that has it.
  expect(reasoningChoices(row, 'huge')[0]).toBe('huge')
  changeReasoningLevel(row, 'low', 'minimal')
  // "low" had only its own name as value, so the new level gets its own name too.
  expect(row.reasoningWires.minimal).toBe('minimal')
  row.reasoningWires.high = '80 %'
  changeReasoningLevel(row, 'high', 'max')
  // "80 %" was typed by the user and moves along from "high" to "max".
  expect(toModelEntry(row).reasoningEfforts).toEqual({ off: null, minimal: 'minimal', max: '80 %' })
  changeReasoningLevel(row, 'off', 'high')
  // The "80 %" that "high" once had must not come back with it.
  expect(row.reasoningWires.high).toBe('high')
})

// Null is fine for "off", but "off" alone is not enough, and an empty value is refused for the
// others.
test.each([
  [{ off: null, low: 'low' }, ''],
  [{ off: null }, '至少添加一个 Off 以外的档位；不需要思考请关闭推理等级。'],
  [{ low: '' }, 'Off 以外的档位都需要填写 API 参数值，且参数值不能为空字符串。'],
])('of the levels %o the user is told "%s"', (reasoningEfforts, text) =>
  expect(reasoningError(modelDraft({ id: 'm', reasoningEfforts }))).toBe(text),
)

test.each([
  ['', ''],
  ['my-gateway2', ''],
  ['taken', '此标识已存在'],
  ...['My-gateway', '2nd', '-a', 'a-', 'a--b', 'a_b', 'constructor'].map((route) => [
    route,
    '使用小写字母',
  ]),
])('a new service called "%s" is told "%s"', (route, text) => {
  const draft = { ...newProviderDraft(1), route: route }
  expect(describeRouteError(draft, ['taken'])).toContain(text)
  // A stored service keeps its route, so even a taken or malformed one is not complained about.
  expect(describeRouteError({ ...draft, isNew: false }, ['taken'])).toBe('')
})
