/*
 * Pins which icon name an id and a label lead to, above all where several rules fit and their
 * order decides.
 */
import { expect, test } from 'vitest'
import { getModelIconName } from './modelIconName'

test.each([
  ['', 'GPT', 'auto'],
  ['auto-chat', '', 'auto'],
  ['autopilot', '', 'default'],
  ['deep-v2', 'Deep', 'deep'],
  ['claude-3-5-sonnet', '', 'anthropic'],
  ['x', 'OpenAI DeepSeek', 'openai'],
  ['o3', 'o3', 'default'],
  ['o3-mini', '', 'openai'],
  ['x', '智谱 4', 'glm'],
])('"%s" called "%s" is drawn as %s', (id, label, icon) =>
  expect(getModelIconName(id, label)).toBe(icon),
)
