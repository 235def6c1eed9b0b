import { useEventListener } from '@vueuse/core'
import type { EditorBoard } from '../types'

/** What is clicked is seen already, and a text shows its own caret. */
const REACHED_BY_KEYBOARD = ':focus-visible:not(input, textarea)'
const ON_BOARD = '.vue-flow__node, .vue-flow__edge'

/** Whoever goes through the board by keyboard sees where they are. */
export function useFocusInView({ element, showPlace }: EditorBoard): void {
  useEventListener(element, 'focusin', ({ target }) => {
    const focused = target as Element
    if (focused.matches(REACHED_BY_KEYBOARD) && focused.closest(ON_BOARD))
      showPlace(focused.getBoundingClientRect())
  })
}
