// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { useUserStore } from '../account/useUserStore'
import type { ComposerDraft } from './types'
import { useHomeComposerStore } from './useHomeComposerStore'

const skill = { slug: 'logo', name: 'Logo' }
const draft = (prompt: string): ComposerDraft => ({
  prompt,
  expert: null,
  skill,
  attachments: [],
  inspirationChips: [],
})
/**
 * Called without an id, it plays the sign-out.
 */
const signInAs = (user_id?: string) => useUserStore().setUser({ user_id })

beforeEach(() => {
  // A new Pinia leaves no draft or pending value from the test before. It must be active before
  // the user is set, or the user would land in the old one.
  setActivePinia(createPinia())
  signInAs('ann')
})

test('unsent text comes back to the account that typed it, and to no other', () => {
  const store = useHomeComposerStore()
  store.saveHomeInputDraft(draft('a secret plan'))
  signInAs()
  // Nobody is signed in now, so this is filed under ann, whom the store noted when it saved the
  // home draft.
  store.saveChatInputDraft('task-1', draft('an answer'))
  signInAs('ben')
  // Asking as ben looks under ben's keys only; ann's entries stay where they are.
  expect([store.getHomeInputDraft(), store.getChatInputDraft('task-1')]).toEqual([null, null])
  signInAs('ann')
  expect(store.getHomeInputDraft()?.prompt).toBe('a secret plan')
  expect(store.getChatInputDraft('task-1')?.prompt).toBe('an answer')
  store.saveChatInputDraft('task-1', null)
  expect(store.getChatInputDraft('task-1')).toBeNull()
})

test('what another page prepares arrives once, and a chosen skill wins over that of the text', () => {
  const store = useHomeComposerStore()
  store.setPendingCompose({
    prompt: 'Write a skill for 「」',
    caretOffset: 15,
    skillSlug: 'skill-creator',
    systemHint: 'rizezevi-find',
  })
  // The slug serves as the name too, because a prepared text brings nothing else to call the skill
  // by.
  expect(store.consumeCrossPageComposerState()).toEqual({
    prompt: 'Write a skill for 「」',
    caretOffset: 15,
    skill: { slug: 'skill-creator', name: 'skill-creator' },
    mentions: [],
    systemHint: 'rizezevi-find',
  })
  // Both slots now hold a skill: skill-creator by way of the text, and logo by itself.
  store.setPendingCompose({ prompt: 'again', skillSlug: 'skill-creator' })
  store.setPendingSkill(skill)
  expect(store.consumeCrossPageComposerState()).toMatchObject({ prompt: 'again', skill })
  // The read before emptied both slots, also the one whose skill lost.
  expect(store.consumeCrossPageComposerState()).toMatchObject({ prompt: '', skill: null })
})

test('no trace of a skill stays, but the texts do', () => {
  const store = useHomeComposerStore()
  store.setActiveSkill(skill)
  store.setPendingSkill(skill)
  store.setPendingCompose({ prompt: 'kept', skillSlug: 'skill-creator' })
  store.saveChatInputDraft('task-1', draft('kept too'))
  store.clearAllSkillState()
  expect(store.activeSkill).toBeNull()
  // Only the slug was blanked in the prepared text, so its prompt still arrives.
  expect(store.consumeCrossPageComposerState()).toMatchObject({ prompt: 'kept', skill: null })
  // This draft was saved with the logo skill, which must be gone while the prompt stays.
  expect(store.getChatInputDraft('task-1')).toMatchObject({ prompt: 'kept too', skill: null })
})
