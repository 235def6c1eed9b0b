import { expect, test } from 'vitest'
import {
  findSkillBySlug,
  getSkillCategoryColor,
  getSkillCreatorSkill,
  getSkillIconText,
  isDefaultHiddenSkill,
  mergeSkillRootCandidates,
  searchSkillCatalog,
  SKILL_CATALOG,
} from '.'

test.each([
  ['  ', SKILL_CATALOG.map(({ slug }) => slug)],
  ['STORY', ['storylens']],
  ['共创workshop', ['think-tankies-facilitator']],
  ['nothing like it', []],
])('a search for %j', (keyword, slugs) => {
  expect(searchSkillCatalog(keyword).map(({ slug }) => slug)).toEqual(slugs)
})

test('a skill is found by its exact slug, and the skill-creator is no row', () => {
  expect(findSkillBySlug('storylens')?.name).toBe('StoryLens')
  // `map` also passes the index, which the function ignores as it takes one parameter.
  expect([' storylens', '', undefined, 'skill-creator'].map(findSkillBySlug)).toEqual(
    Array(4).fill(undefined),
  )
  // Each call builds a new object, so a change to one must not show in the next.
  getSkillCreatorSkill().name = 'changed'
  expect(getSkillCreatorSkill().name).toBe('skill-creator')
  expect([' skill-creator ', 'storylens', undefined].map(isDefaultHiddenSkill)).toEqual([
    true,
    false,
    false,
  ])
})

test('pictures fall back to a letter and a colour', () => {
  expect(['dido', '  Idea Salon', '灵感', ' '].map((name) => getSkillIconText({ name }))).toEqual([
    'D',
    'I',
    '灵',
    '?',
  ])
  expect(getSkillCategoryColor('unheard-of')).toBe('#8A94A1')
  expect(getSkillCategoryColor('crv-skill-contest')).toBe('#8B5CF6')
})

test('only slugs become folders from which the agent takes instructions', () => {
  // 'installed' has the form of a slug but is reserved; ' a ' is trimmed and then merges with the
  // local 'a'.
  const hostile = ['../../x', '..', 'a/b', 'installed', '', 'a b', 7, null]
  expect(mergeSkillRootCandidates(['a'], [' a ', 'b', ...hostile], '/skills//')).toEqual([
    '/skills/a/skill',
    '/skills/b/skill',
  ])
  // Together 251 names, cut to 200. Local ones stand first, so 'first' stays and the last 51
  // remote ones drop out.
  const many = Array.from({ length: 250 }, (_, i) => `s${i}`)
  const roots = mergeSkillRootCandidates(['first'], many, '/s')
  expect(roots).toHaveLength(200)
  expect(roots[0]).toBe('/s/first/skill')
})
