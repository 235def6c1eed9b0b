// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { i18n } from '../../i18n'
import {
  buildCreateSkillCompose,
  buildEditSkillCompose,
  buildFindSkillCompose,
} from './composePresets'

// The bar in each expected text marks the caret: between the quotes for finding and creating, at
// the very end for editing.
test.each([
  ['zh-CN', '能「|……」的skill', '实现「|.......」的skill', '编辑 [[skill:a]] 这个 skill|'],
  ['en-US', 'can “|……”, and', 'can “|.......”', 'the skill [[skill:a]] for me|'],
] as const)('in %s the caret stands where the user goes on', (locale, ...texts) => {
  // The locale must be set before the presets are built, because they translate their text at that
  // moment.
  i18n.global.locale.value = locale
  const presets = [
    buildFindSkillCompose(),
    buildCreateSkillCompose(),
    buildEditSkillCompose({ slug: 'a', name: 'A' }),
  ]
  const written = presets.map(
    ({ prompt, caretOffset }) => `${prompt.slice(0, caretOffset)}|${prompt.slice(caretOffset)}`,
  )
  expect(written).toEqual(texts.map((text) => expect.stringContaining(text)))
})
