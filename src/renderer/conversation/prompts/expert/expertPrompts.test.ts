// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { i18n } from '../../../i18n'
import { isHiddenParagraph } from '../hiddenMarkers'
import {
  buildExpertInvokeSuffix,
  buildExpertRolePrefix,
  buildLocalExpertInvokeSuffix,
  buildLocalExpertRolePrefix,
} from '.'

/**
 * Has no marketplace, which the test of the plug-in's folder relies on.
 */
const expert = {
  name: 'Ada',
  desc: 'Draws machines',
  plugin_name: 'ada',
  plugin_url: 'https://example.com/ada.zip',
  skills: ['sketch'],
}

/**
 * A single line break stays inside a paragraph; only an empty line starts the next one, which then
 * needs a marker of its own.
 */
const paragraphs = (text: string) => text.split(/\n{2,}/).filter(Boolean)

// The language is shared state that the first test changes, so each test starts from English.
beforeEach(() => {
  i18n.global.locale.value = 'en-US'
})

test.each(['zh-CN', 'en-US'] as const)(
  'every paragraph about an expert is hidden (%s)',
  (locale) => {
    i18n.global.locale.value = locale
    // No expert gives the general role, a bare name leaves out the optional parts, and the full
    // record fills them.
    const texts = [undefined, { name: 'Ada' }, expert].flatMap((one) => [
      buildExpertRolePrefix(one),
      buildExpertInvokeSuffix(one),
      buildLocalExpertRolePrefix(one),
      buildLocalExpertInvokeSuffix(one),
    ])
    const all = texts.flatMap(paragraphs)
    expect(all.filter((text) => !isHiddenParagraph(text))).toEqual([])
    // render leaves unfilled places as they are, so "{{" betrays a value that a builder forgot.
    expect(all.filter((text) => text.includes('{{'))).toEqual([])
  },
)

test('a plug-in without a marketplace stands in one of its own name', () => {
  const suffix = buildExpertInvokeSuffix(expert)
  // The closing backtick pins the end of the path.
  expect(suffix).toContain('/root/.spindrel/local_plugins/ada/plugins/ada`')
  expect(suffix).toContain('"ada@ada"')
})

test('an expert that brings nothing to load leaves the end of the prompt alone', () => {
  expect(buildExpertInvokeSuffix({ name: 'Ada' })).toBe('')
  expect(buildLocalExpertInvokeSuffix({ desc: 'x' })).toBe('')
})
