import { shallowRef } from 'vue'
import type { Ref } from 'vue'
import type { TaskType } from '../../../shared/taskType'
import type PromptInputBar from '../bar/PromptInputBar.vue'
import { emptyState } from '../../handOver/emptyState'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import type { ComposerDraft, ComposerState, SkillReference } from '../../handOver/types'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'

interface Preset {
  caretOffset?: number
  skill?: SkillReference | null
  /** Skills that the text names by "[[skill:slug]]". */
  mentions?: SkillReference[]
}

/** How pages read and write what the composer holds. */
export function useComposerContent(
  bar: Readonly<Ref<InstanceType<typeof PromptInputBar> | null>>,
  expert: Ref<HomeExpertLite | null>,
  taskType: () => TaskType | undefined,
) {
  const chosenSkill = shallowRef<SkillReference | null>(null)

  /** Numbers of the pictures that came from the pocket. */
  const inspirationIds = shallowRef<number[]>([])

  function follow({ skill, inspirationChips }: ComposerState): void {
    if (skill?.slug !== chosenSkill.value?.slug) chosenSkill.value = skill
    const ids = inspirationChips.map(({ image_id }) => image_id)
    if (ids.join() !== inspirationIds.value.join()) inspirationIds.value = ids
  }

  function write(state: ComposerState): void {
    bar.value!.resetComposerState(state)
    follow(state)
  }
  const change = (part: Partial<ComposerState>) =>
    write({ ...bar.value!.getComposerState(), ...part })

  const operations = {
    setText: (text: string) => change({ text }),
    applySkill: (skill: SkillReference | null) => bar.value!.syncChips({ skill }),
    applyExpert(chosen: HomeExpertLite | null, question?: string): void {
      expert.value = chosen
      // The skill was for the text that stood there.
      if (question) change({ text: question, skill: null })
    },
    /** Puts a prepared text in, with the caret where the user is to go on. */
    applyPresetPrompt(text: string, { caretOffset, skill, mentions = [] }: Preset = {}): void {
      change({ text, mentionSkills: mentions, ...(skill ? { skill } : {}) })
      bar.value!.setCaret(caretOffset ?? text.length)
    },
    /** The expert stays. */
    clear: () => write(emptyState()),
    getDraftState(): ComposerDraft {
      const { text, skill, attachments, inspirationChips } = bar.value!.getComposerState()
      return {
        prompt: text,
        expert: expert.value,
        skill,
        attachments,
        inspirationChips,
        taskType: taskType(),
      }
    },
    /** Without a draft the composer is empty, and nobody's. */
    applyDraftState(draft: ComposerDraft | null): void {
      expert.value = draft?.expert ?? null
      if (!draft) return write(emptyState())
      const { prompt: text, skill, attachments, inspirationChips } = draft
      write({ text, skill, attachments, inspirationChips, mentionSkills: [] })
    },
  }

  useHomeComposerStore().$onAction(({ name }) => {
    if (name === 'clearAllSkillState') operations.applySkill(null)
    if (name === 'clearActiveExpert') expert.value = null
  })

  return { operations, chosenSkill, inspirationIds, follow }
}
