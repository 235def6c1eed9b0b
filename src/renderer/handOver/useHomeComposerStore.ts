/*
 * Keeps what composers and pages leave for each other. A pending slot holds one value, which the
 * next setter replaces and a consume method empties while reading. The active values mirror the
 * home composer, and drafts stay until they are cleared or overwritten. Whoever leads to the home
 * page fills the slots first; that page takes them when it is mounted.
 */
import { defineStore } from 'pinia'
import { shallowReactive, shallowRef } from 'vue'
import type { ShallowRef } from 'vue'
import { useUserStore } from '../account/useUserStore'
import type {
  CrossPageComposerState,
  HomeDraft,
  PendingCompose,
  PendingExpertSelection,
} from './handOver'
import type { HomeExpertLite } from './homeExpert'
import type { ComposerDraft, SkillReference } from './types'

/** The one skill that a prepared text may choose. */
const SKILL_CREATOR = 'skill-creator'

/**
 * Shares the map with the session ids, so no session may go by this name.
 */
const HOME = 'home'

/** Gives a value at most once. */
function take<T>(slot: ShallowRef<T>, empty: T): T {
  const value = slot.value
  slot.value = empty
  return value
}

/** What composers hand to other pages, and what they keep while the user is elsewhere. */
export const useHomeComposerStore = defineStore('homeComposer', () => {
  const pendingDraft = shallowRef<HomeDraft | null>(null)
  const pendingExpert = shallowRef<PendingExpertSelection | null>(null)
  const pendingSkill = shallowRef<SkillReference | null>(null)
  const pendingCompose = shallowRef<PendingCompose | null>(null)
  const pendingSystemHint = shallowRef('')
  /** What the home composer shows as chosen; its page mirrors it here. */
  const activeExpert = shallowRef<HomeExpertLite | null>(null)
  const activeSkill = shallowRef<SkillReference | null>(null)
  /** By account and page, since the next account must not find them. */
  const drafts = shallowReactive(new Map<string, ComposerDraft>())
  const user = useUserStore()
  let account = ''

  /** What is kept after a sign-out still belongs to whoever was signed in. */
  function draftKey(page: string): string {
    // The account is noted only here, whenever a draft is read, saved or cleared. If ann reads a
    // draft and then signs out, a save for task-1 still goes to ann/task-1; once ben signs in, the
    // key is ben/task-1 and finds nothing of hers.
    account = user.userId || account
    return `${account}/${page}`
  }

  const getDraft = (page: string) => drafts.get(draftKey(page)) ?? null
  function saveDraft(page: string, draft: ComposerDraft | null): void {
    // A draft without a page name is not stored, since it would have no page to return to; it
    // takes the deleting branch.
    if (draft && page) drafts.set(draftKey(page), draft)
    else drafts.delete(draftKey(page))
  }

  const consumePendingSkill = () => take(pendingSkill, null)
  const consumePendingCompose = () => take(pendingCompose, null)

  function consumeCrossPageComposerState(): CrossPageComposerState {
    const {
      prompt = '',
      caretOffset,
      skillSlug,
      mentionSkills,
      systemHint,
    } = consumePendingCompose() ?? {}
    // Any other slug is dropped: 'logo' in a prepared text gives null here.
    const preset = skillSlug === SKILL_CREATOR ? { slug: skillSlug, name: skillSlug } : null
    // The text's slot was emptied above and this empties the skill's, so neither can turn up on a
    // later visit. With both empty the result is an empty prompt without a skill.
    const skill = consumePendingSkill() ?? preset
    return { prompt, caretOffset, skill, mentions: mentionSkills ?? [], systemHint }
  }

  function clearAllSkillState(): void {
    pendingSkill.value = null
    activeSkill.value = null
    // Replaced and not changed in place, because a shallowRef notices only a new value.
    if (pendingCompose.value) pendingCompose.value = { ...pendingCompose.value, skillSlug: '' }
    // Goes through the drafts of all accounts, not just the current one. Setting a key that exists
    // adds no entry, so the loop comes to its end.
    for (const [key, draft] of drafts) drafts.set(key, { ...draft, skill: null })
  }

  // The slots go out beside their methods because Pinia treats only returned refs as state, and
  // the home page watches some of them directly.
  return {
    pendingDraft,
    pendingExpert,
    pendingSkill,
    pendingCompose,
    pendingSystemHint,
    activeExpert,
    activeSkill,
    setDraft: (draft: HomeDraft) => void (pendingDraft.value = draft),
    consumeDraft: () => take(pendingDraft, null),
    clearDraft: () => void (pendingDraft.value = null),
    setPendingExpert: (chosen: PendingExpertSelection) => void (pendingExpert.value = chosen),
    clearPendingExpert: () => void (pendingExpert.value = null),
    setPendingSkill: (skill: SkillReference) => void (pendingSkill.value = skill),
    consumePendingSkill,
    // The copy keeps later changes to the caller's object out of the slot; the list of mentioned
    // skills inside is still shared.
    setPendingCompose: (preset: PendingCompose) => void (pendingCompose.value = { ...preset }),
    consumePendingCompose,
    clearPendingCompose: () => void (pendingCompose.value = null),
    consumeCrossPageComposerState,
    // Without an argument it empties the slot, as an empty hint means none.
    setPendingSystemHint: (hint = '') => void (pendingSystemHint.value = hint),
    consumeSystemHint: () => take(pendingSystemHint, ''),
    setActiveExpert: (expert: HomeExpertLite | null) => void (activeExpert.value = expert),
    clearActiveExpert: () => void (activeExpert.value = null),
    setActiveSkill: (skill: SkillReference | null) => void (activeSkill.value = skill),
    clearActiveSkill: () => void (activeSkill.value = null),
    clearAllSkillState,
    saveHomeInputDraft: (draft: ComposerDraft) => saveDraft(HOME, draft),
    getHomeInputDraft: () => getDraft(HOME),
    clearHomeInputDraft: () => saveDraft(HOME, null),
    saveChatInputDraft: (sessionId: string, draft: ComposerDraft | null) =>
      saveDraft(sessionId, draft),
    getChatInputDraft: (sessionId: string) => getDraft(sessionId),
    clearChatInputDraft: (sessionId: string) => saveDraft(sessionId, null),
  }
})
