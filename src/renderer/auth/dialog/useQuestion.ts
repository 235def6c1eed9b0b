import { shallowRef } from 'vue'

/** Asks the user through a panel that shows while there is a question; leaving it answers undefined. */
export function useQuestion<Question, Answer>() {
  const question = shallowRef<Question>()
  let resolve: ((answer?: Answer) => void) | undefined

  function answer(given?: Answer): void {
    question.value = undefined
    resolve?.(given)
    resolve = undefined
  }
  function ask(next: Question): Promise<Answer | undefined> {
    answer()
    question.value = next
    return new Promise((settle) => (resolve = settle))
  }
  return { question, ask, answer }
}
