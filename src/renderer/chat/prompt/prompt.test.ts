/*
 * Checks the prompt builders with the real templates, from the joining of parts to the context of
 * a session and the texts of a first message. The locale is shared global state, on which the
 * expected wording depends.
 */
import { beforeEach, expect, test } from 'vitest'
import { i18n } from '../../i18n'
import { buildPromptFromDraft } from './draftPrompt'
import { buildExpertSessionContext, buildRoleParts } from './expertParts'
import { composeFinalPrompt } from './finalPrompt'

// One test below switches to Chinese; without this reset the later ones would compare English
// texts with Chinese templates.
beforeEach(() => {
  i18n.global.locale.value = 'en-US'
})

test('the parts of a prompt stand in their order, whole, and empty ones leave no gap', () => {
  // The keys are deliberately out of order, since the order must come from composeFinalPrompt and
  // not from the object.
  const parts = {
    expertInvoke: '\n\nload',
    prompt: 'draw',
    skillLock: '<lock>\n\n',
    rolePrefix: '',
  }
  // Parts aren't trimmed: the two line breaks that end the lock and the two of the separator make
  // four, and the same happens before the last part. The empty role adds no separator.
  expect(composeFinalPrompt(parts)).toBe('<lock>\n\n\n\ndraw\n\n\n\nload')
})

const ada = { name: 'Ada', desc: 'Draws' }
test.each([
  ['nobody in particular', null, [], 'Corvale'],
  ['an expert', ada, [], 'Ada'],
  [
    'an expert with skills',
    { ...ada, skills: ['ink'] },
    [{ binding_type: 'skill', skill_slugs: ['ink'] }],
    'Ada',
  ],
  [
    'an expert with a plug-in',
    { ...ada, skills: ['ink'], plugin_name: 'ada' },
    [{ binding_type: 'plugin', plugins: [{ plugin_slug: 'ada' }] }],
    'Ada',
  ],
])('a new session is told of %s', (_who, expert, expertList, name) => {
  // The last case has skills as well as a plug-in and expects only the plug-in binding.
  const context = buildExpertSessionContext(expert, 'cloud')
  expect(context.expertList).toEqual(expertList)
  expect(context.systemPrompt).toContain(name)
})

test('a cloud agent is told in which language to answer, in that language', () => {
  const inEnglish = buildRoleParts(null, 'cloud').rolePrefix
  i18n.global.locale.value = 'zh-CN'
  const inChinese = buildRoleParts(null, 'cloud').rolePrefix
  expect(inEnglish).toMatch(/\n[^\n]*English by default/)
  // Without the m flag the dollar sign matches only the end of the text, so the language line must
  // come last.
  expect(inChinese).toMatch(/使用简体中文回答[^\n]*$/)
  // The locale is still Chinese here, so the sentence is absent because of the local task type
  // alone.
  expect(buildRoleParts(null, 'local').rolePrefix).not.toContain('使用简体中文回答')
})

/**
 * The blanks around the prompt are there to show that both texts come out trimmed.
 */
const draft = {
  prompt: ' a poster ',
  mode: 'Craft' as const,
  scene: '',
  expert: null,
  attachments: [],
  inspirations: [],
}
const expert = { ...ada, id: 1, avatar: '', agent_code: 'ada', rawExpertId: 'ada' }
test.each([
  [{}, 'a poster', 'a poster'],
  [
    { mode: 'Plan' as const, scene: 'School' },
    'Scene: School\nPlease give a structured learning plan first, then continue with the answer: a poster',
    'Scene: School\na poster',
  ],
  [
    { prompt: '', expert },
    'Please give me learning advice from the perspective of "Ada".',
    'Please give me learning advice from the perspective of "Ada".',
  ],
])('a first message %j asks and is called', (changes, apiPrompt, displayPrompt) => {
  expect(buildPromptFromDraft({ ...draft, ...changes })).toEqual({ apiPrompt, displayPrompt })
})

test('a first message without anything in it asks nothing', () => {
  // A lone blank counts as empty once trimmed, and the base draft has no expert whose advice could
  // replace it.
  expect(buildPromptFromDraft({ ...draft, prompt: ' ' })).toBeUndefined()
})
