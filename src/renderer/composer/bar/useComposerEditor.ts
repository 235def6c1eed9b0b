/*
 * Ties a prompt editor to the life of its Vue component: it is created on mount, follows the
 * disabled state and is destroyed before unmount. Each change first updates the flags that the bar
 * shows and then goes to the owner's onChange.
 */
import { onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { RenderChip } from '../editor/PromptChipNode'
import { createPromptComposerEditor } from '../editor/createPromptComposerEditor'
import type { PromptComposerEditor } from '../editor/createPromptComposerEditor'
import { emptyState, hasSendableContent } from '../../handOver/emptyState'
import type { ComposerState } from '../../handOver/types'
import { createLengthWarning, MAX_INPUT_CHARS } from './lengthWarning'

interface Options {
  isDisabled: () => boolean
  renderChip: RenderChip
  onChange(state: ComposerState): void
}

function reportFailure(error: Error): void {
  console.error('[PromptInputBar] 编辑器更新失败', error)
  showToast(t('chat.toast.inputUpdateFailed'), 'error')
}

/** The editor of one bar, with what the bar shows of its content. */
export function useComposerEditor(host: Readonly<Ref<HTMLElement | null>>, options: Options) {
  // Shallow, so that Vue tracks the replacement of the editor but doesn't wrap its insides in
  // proxies.
  const editor = shallowRef<PromptComposerEditor>()
  const isSendable = ref(false)
  const isEmpty = ref(true)

  function refresh(state: ComposerState): void {
    isSendable.value = hasSendableContent(state)
    // Blanks alone count as text here, and a skill fills the bar even when nothing can be sent.
    isEmpty.value = !state.text && !isSendable.value && !state.skill
  }

  onMounted(() => {
    editor.value = createPromptComposerEditor(host.value!, {
      maxLength: MAX_INPUT_CHARS,
      renderChip: options.renderChip,
      onCut: createLengthWarning(),
      onError: reportFailure,
      onChange(state) {
        document.dispatchEvent(new Event('qf:hide-chip-tooltip'))
        refresh(state)
        options.onChange(state)
      },
    })
    // The watcher below reacts only to later changes, so the first value has to be applied here.
    editor.value.setEditable(!options.isDisabled())
  })
  watch(options.isDisabled, (isDisabled) => editor.value?.setEditable(!isDisabled))
  onBeforeUnmount(() => editor.value?.destroy())

  return {
    editor,
    isSendable,
    isEmpty,
    // Before the mount there is no editor, and callers get an empty state instead.
    getState: () => editor.value?.getState() ?? emptyState(),
    reset(state: ComposerState): void {
      editor.value?.reset(state)
      refresh(state)
    },
  }
}
