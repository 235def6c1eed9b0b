import { computed, reactive, ref, watch } from 'vue'
import type { PanelQuestion } from './panelQuestions'

interface Answer {
  /** Option values in the order in which they were chosen. */
  selected: string[]
  /** The user's own words, as typed. */
  custom: string
  isSkipped: boolean
}

export interface CollectedAnswers {
  /** Question id to answer, a line for each part. */
  answers: Record<string, string>
  /** All of them in one line. */
  display: string
}

const blankAnswer = ({ isMultiSelect, options }: PanelQuestion): Answer => ({
  selected: isMultiSelect ? [] : options.slice(0, 1).map(({ value }) => value),
  custom: '',
  isSkipped: false,
})

const partsOf = ({ selected, custom }: Answer) => [...selected, custom.trim()].filter(Boolean)

/** Pages through questions and keeps what was answered. */
export function useAnswers(
  blockId: () => string,
  questions: () => PanelQuestion[],
  submit: (collected: CollectedAnswers) => void,
) {
  const page = ref(0)
  const given = reactive(new Map<string, Answer>())
  const question = computed(() => questions()[page.value])
  const answer = computed(() => given.get(question.value?.id ?? ''))
  const isLastPage = computed(() => page.value >= questions().length - 1)
  const isAnswered = computed(() => Boolean(answer.value && partsOf(answer.value).length > 0))
  const hasCustom = computed(() => Boolean(answer.value?.custom.trim()))

  function resetPanelState(): void {
    page.value = 0
    given.clear()
    for (const one of questions()) given.set(one.id, blankAnswer(one))
  }
  // The same questions may come again, and must not undo what was chosen.
  watch(() => blockId() + JSON.stringify(questions()), resetPanelState, { immediate: true })

  function send(): void {
    const answered = questions()
      .map(({ id }) => ({ id, answer: given.get(id)! }))
      .filter(({ answer: { isSkipped } }) => !isSkipped)
      .map(({ id, answer: one }) => ({ id, parts: partsOf(one) }))
      .filter(({ parts }) => parts.length > 0)
    submit({
      answers: Object.fromEntries(answered.map(({ id, parts }) => [id, parts.join('\n')])),
      display: answered.map(({ parts }) => parts.join(' / ')).join('；'),
    })
  }
  function sendIfComplete(): void {
    const isSettled = (one: Answer) => one.isSkipped || partsOf(one).length > 0
    if ([...given.values()].every(isSettled)) send()
  }
  function goOn(finish: () => void): void {
    if (isLastPage.value) finish()
    else page.value++
  }

  return {
    page,
    question,
    answer,
    isLastPage,
    isAnswered,
    hasCustom,

    /** A single choice answers the question, so the next one follows. */
    selectOption(value: string): void {
      const current = answer.value!
      current.isSkipped = false
      if (question.value!.isMultiSelect) {
        const others = current.selected.filter((one) => one !== value)
        current.selected = current.selected.includes(value) ? others : [...others, value]
        return
      }
      current.selected = [value]
      current.custom = ''
      goOn(sendIfComplete)
    },
    /** Own words take the place of a single choice. */
    handleCustomInput(text: string): void {
      const current = answer.value!
      current.custom = text
      if (!text.trim()) return
      current.isSkipped = false
      if (!question.value!.isMultiSelect) current.selected = []
    },
    handleCustomSubmit(): void {
      if (!hasCustom.value) return
      if (question.value!.isMultiSelect) sendIfComplete()
      else goOn(sendIfComplete)
    },
    /** On the last page with what there is; questions without an answer are left out. */
    handleNextOrSubmit: () => goOn(send),
    skipCurrentQuestion(): void {
      Object.assign(answer.value!, { selected: [], custom: '', isSkipped: true })
      page.value++
    },
  }
}
