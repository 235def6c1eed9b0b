import { ref } from 'vue'

/** Lets files be dropped anywhere on an element; dropped text stays the editor's business. */
export function useFileDrop(onFiles: (files: File[]) => void) {
  const isOver = ref(false)
  const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') ?? false

  return {
    isOver,
    handlers: {
      dragenterCapture: (event: DragEvent) => void (isOver.value = hasFiles(event)),
      dragoverCapture(event: DragEvent): void {
        if (hasFiles(event)) event.preventDefault()
      },
      dragleave({ currentTarget, relatedTarget }: DragEvent): void {
        if (!(currentTarget as Element).contains(relatedTarget as Node | null)) isOver.value = false
      },
      dropCapture(event: DragEvent): void {
        isOver.value = false
        if (!hasFiles(event)) return
        event.preventDefault()
        event.stopPropagation()
        onFiles([...event.dataTransfer!.files])
      },
    },
  }
}
