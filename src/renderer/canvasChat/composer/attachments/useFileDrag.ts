/*
 * Follows a file drag over the composer through isOver and passes dropped files on. Events that
 * aren't taken, when disabled or without files, keep their default and go on to outer elements.
 */
import { ref } from 'vue'

const LEAVE_DELAY_MS = 60

/** Takes files that are dropped on the composer; outer drop zones never see them. */
export function useFileDrag(isDisabled: () => boolean, onFiles: (files: File[]) => void) {
  const isOver = ref(false)
  let leaving: ReturnType<typeof setTimeout> | undefined

  function isTaken(event: DragEvent): boolean {
    if (isDisabled() || !event.dataTransfer?.types.includes('Files')) return false
    event.preventDefault()
    event.stopPropagation()
    clearTimeout(leaving)
    return true
  }

  return {
    isOver,
    handlers: {
      dragenter: (event: DragEvent) => void (isTaken(event) && (isOver.value = true)),
      dragover(event: DragEvent): void {
        if (!isTaken(event)) return
        event.dataTransfer!.dropEffect = 'copy'
        isOver.value = true
      },
      dragleave(): void {
        clearTimeout(leaving)
        // Moving onto a child element also fires dragleave. The delay lets the next dragenter or
        // dragover cancel it, so isOver doesn't flicker.
        leaving = setTimeout(() => (isOver.value = false), LEAVE_DELAY_MS)
      },
      drop(event: DragEvent): void {
        if (!isTaken(event)) return
        isOver.value = false
        onFiles([...event.dataTransfer!.files])
      },
    },
  }
}
