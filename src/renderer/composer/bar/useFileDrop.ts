import { ref } from 'vue'
import { isPocketDrag, readPocketDrag } from '../../pocket/pocketDrag'
import type { InspirationImage } from '../../pocket/types'

interface Options {
  isDisabled(): boolean
  onFiles(files: File[]): void
  /** Without it, pictures of the pocket can't be dropped. */
  onInspiration?(image: InspirationImage): void
}

/** Lets files and pictures of the pocket be dropped anywhere on an element; dropped text stays the editor's business. */
export function useFileDrop({ isDisabled, onFiles, onInspiration }: Options) {
  const isOver = ref(false)
  const isTaken = ({ dataTransfer }: DragEvent) =>
    (onInspiration && isPocketDrag(dataTransfer)) ||
    (dataTransfer?.types.includes('Files') ?? false)

  return {
    isOver,
    handlers: {
      dragenterCapture: (event: DragEvent) => void (isOver.value = isTaken(event) && !isDisabled()),
      dragoverCapture(event: DragEvent): void {
        if (isTaken(event)) event.preventDefault()
      },
      dragleave({ currentTarget, relatedTarget }: DragEvent): void {
        if (!(currentTarget as Element).contains(relatedTarget as Node | null)) isOver.value = false
      },
      dropCapture(event: DragEvent): void {
        isOver.value = false
        if (!isTaken(event)) return
        event.preventDefault()
        event.stopPropagation()
        if (isDisabled()) return
        const image = onInspiration && readPocketDrag(event.dataTransfer)
        if (image) onInspiration(image)
        else onFiles([...event.dataTransfer!.files])
      },
    },
  }
}
