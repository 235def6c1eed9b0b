import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { highlightCode } from './highlightCode'

/** Code that still grows is coloured anew each time it has grown by this factor, so all the work stays linear. */
const GROWTH = 1.5
const FIRST_LENGTH = 200

interface Coloured {
  code: string
  markup: string
}

/** The coloured beginning of a code block, and what has come since. */
export function useHighlightedCode(
  readCode: () => string,
  readLanguage: () => string,
  isGrowing: () => boolean,
) {
  const coloured = shallowRef<Coloured>({ code: '', markup: '' })
  let asked = 0
  let isGone = false
  onScopeDispose(() => (isGone = true))

  async function colour(code: string): Promise<void> {
    asked = code.length
    const pieces = await highlightCode(code, readLanguage())
    if (pieces && !isGone && readCode().startsWith(code))
      coloured.value = { code, markup: pieces.join('') }
  }

  watch(
    [readCode, isGrowing],
    ([code, growing]) => {
      const known = coloured.value.code
      // What grows was there before; comparing it each time would cost more with every word.
      if (growing ? code.length < known.length : !code.startsWith(known)) {
        coloured.value = { code: '', markup: '' }
        asked = 0
      }
      if (!growing) return void colour(code)
      if (code.length < Math.max(FIRST_LENGTH, asked * GROWTH)) return
      void colour(code.slice(0, code.lastIndexOf('\n') + 1))
    },
    { immediate: true },
  )

  const markup = computed(() => coloured.value.markup)
  const rest = computed(() => readCode().slice(coloured.value.code.length))
  return { markup, rest }
}
