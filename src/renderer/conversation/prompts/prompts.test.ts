// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { i18n } from '../../i18n'
import type { ChatTurn } from '../chatTurn'
import { parseUserQueryText } from './envelope'
import { parseInspirationPrompt, buildInspirationPrompt } from './inspirations'
import { buildInspirationPopoverHtml } from './inspirationCard'
import { stripOrganizeSystemInstruction } from './hiddenMarkers'
import { buildOrganizePrompt, findLastOrganizedTurnId, organizeBubbleText } from './organizePrompt'
import { render } from './render'
import { buildRizezEviFindGuide } from './skillInstallGuide'
import { buildActiveSkillLockPrefix } from './skillLock'
import { stripSkillPromptInjection } from './stripSkillPrompt'
import { getPromptTemplates } from './templates'

/**
 * Sorted, since the two languages may name their places in a different order.
 */
const places = (template: string) => [...template.matchAll(/\{\{\w+\}\}/g)].map(String).sort()

test('both languages know the same texts with the same places to fill', () => {
  const [zh, en] = ['ZH', 'fr'].map(getPromptTemplates)
  // Replaces each text by its places and keeps keys and nested groups, so the comparison covers
  // structure and not wording. The order of the keys counts as well.
  const flatten = (group: object): unknown[] =>
    Object.entries(group).map(([key, text]) => [
      key,
      typeof text === 'string' ? places(text) : flatten(text),
    ])
  expect(flatten(en!)).toEqual(flatten(zh!))
})

test('only the places of the template itself are filled', () => {
  // "{{toString}}" must stay, as an inherited property is no value; the value "{{n}}" must stay
  // too, as render goes over the template once.
  const template = '{{name}} {{n}} {{other}} {name} {{ name }} {{toString}}'
  expect(render(template, { name: '{{n}}', n: 2 })).toBe(
    '{{n}} 2 {{other}} {name} {{ name }} {{toString}}',
  )
})

test('inspirations come back out of a prompt', () => {
  // The first tip has an empty line and lines that begin with "-", which would become tips of
  // their own without the indent. The second has a title alone, which is enough to be kept.
  const inspirations = [
    { title: 'Light', inspire_list: ['soft **shadows**:\n- of trees\n\n- of clouds', 'low sun'] },
    { title: 'Empty', inspire_list: [] },
  ]
  // The run of four line breaks shows that the user's own spacing is left alone.
  const prompt = `Draw\n\n\n\nthis\n\n${buildInspirationPrompt(inspirations)}\n\nplease`
  expect(parseInspirationPrompt(prompt)).toEqual({
    text: 'Draw\n\n\n\nthis\n\nplease',
    inspirations,
  })
})

test('a tip shows its bold words, and its markup as text', () => {
  const html = buildInspirationPopoverHtml('', ['**a** <img src=x>'])
  expect(html).toContain('<strong>a</strong> &lt;img src=x&gt;')
})

test.each(['cloud', 'local'])('the user sees none of what the skills need (%s)', (taskType) => {
  // The dot and plus have a meaning in regular expressions, and the quotes must be escaped in the
  // tool call.
  const slug = 'a.b+"c"'
  const lock = buildActiveSkillLockPrefix(` ${slug} `, taskType)
  expect(lock).toContain('"a.b+\\"c\\""')
  // All three parts that a skill puts before the words: lock, guide and mention.
  const prompt = `${lock}${buildRizezEviFindGuide(taskType)}@${slug} my words`
  expect(stripSkillPromptInjection(prompt, slug)).toBe('my words')
  expect(buildActiveSkillLockPrefix('  ', taskType)).toBe('')
})

test('a bubble ends where a hidden instruction begins', () => {
  // The blank and line breaks before the marker go too.
  const shown = stripOrganizeSystemInstruction('Words \n\n[System note - hidden from user, x] y')
  expect(shown).toBe('Words')
})

test('a request to organise comes back from the agent as its first line, in whatever language', () => {
  const turns = ['en-US', 'zh-CN'].map((locale) => {
    i18n.global.locale.value = locale as 'zh-CN'
    // An incremental request changes only the hidden instruction, so both kinds must come back as
    // the same first line.
    for (const incremental of [false, true]) {
      const { text, outputPath } = buildOrganizePrompt({ taskType: 'local', incremental })
      // The 14 digits are the date and time down to the second; 2024-01-02T03:04:05 gives
      // 20240102030405.
      expect(outputPath).toMatch(/^artifacts\/canvas-plan-\d{14}-\w{4}\.json$/)
      expect(text).toContain(`\`${outputPath}\``)
      expect(text).not.toMatch(/\{\{/)
      // There is no user_query tag here, so the text is cut at its hidden marker.
      expect(parseUserQueryText(text).content).toBe(organizeBubbleText())
    }
    return { id: locale, userMessage: { content: organizeBubbleText() } } as ChatTurn
  })
  // The language is now Chinese, yet the turn written in English must still be found. The cursor
  // is exclusive: 0 sees no turn, 1 sees the first, and 9 reaches past the end and sees both.
  expect([0, 1, 9].map((cursor) => findLastOrganizedTurnId(turns, cursor))).toEqual([
    null,
    'en-US',
    'zh-CN',
  ])
})
